#pragma once

#include <string_view>

/// The rest of the fragment shader around a user's function `shade`. Its bindings and its uniform block are what the
/// games provide for interface version 1 of a pack.
namespace CeshadEmbedded {

/// The whole shader, with a line for each text that goes into it.
extern const std::string_view kWrapperFrag;

/// How the games tint and filter their sprites.
extern const std::string_view kTintCommonGlsl;

} // namespace CeshadEmbedded
