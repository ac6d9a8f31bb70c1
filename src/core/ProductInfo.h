#pragma once

/// What the program says about itself. Who packages it names the address for crash reports when configuring the build.
namespace ProductInfo {

inline constexpr char kTitle[] = "Velk Kestrix";
extern const char* const kVersion;
extern const char* const kSupportAddress;

} // namespace ProductInfo
