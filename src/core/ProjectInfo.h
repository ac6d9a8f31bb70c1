#pragma once

/// What the program says about itself.
namespace ProjectInfo {

inline constexpr const char* kTitle = "Velk Kestrix";
inline constexpr const char* kName = "Velk"; ///< names folders, files and the program
inline constexpr const char* kVersion = "1.4.8";

// Addresses of whoever publishes a build. They are set when the program is configured.
#ifdef VELK_WEBSITE
inline constexpr bool kHasWebsite = true;
#else
inline constexpr bool kHasWebsite = false;
#define VELK_WEBSITE "https://velk-kestrix.example"
#endif
#ifndef VELK_SUPPORT
#define VELK_SUPPORT "support@velk-kestrix.example"
#endif
inline constexpr const char* kWebsite = VELK_WEBSITE;
inline constexpr const char* kSupport = VELK_SUPPORT;
inline constexpr const char* kCompatibilityDownload = VELK_WEBSITE "/download";

} // namespace ProjectInfo
