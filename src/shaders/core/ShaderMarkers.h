#pragma once

#include "shaders/core/ShaderPack.h"

#include <string>
#include <string_view>

/// A shader says how it wants to be drawn by macros: `CESHAD_SCENE`, and `CESHAD_BLEED` with one for each side. Only
/// the preprocessor knows their values, so it gets the shader with lines at its end that name them.
namespace CeshadBuilder {

/// What the preprocessor has to read.
std::string BuildProbeSource(std::string_view source);

/// Reads what the preprocessor made of that. False, with an error to show, when a macro is no number that can be used.
bool ReadBuildMarkers(std::string_view preprocessed, BuildMarkers& markers, wxString& error);

} // namespace CeshadBuilder
