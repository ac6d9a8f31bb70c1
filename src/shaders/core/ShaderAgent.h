#pragma once

#include "formats/PrayFormat.h"

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <vector>

/// The name by which scripts call a shader, from what the user has entered. It may be empty.
wxString SafeShaderName(const wxString& entered);

/// Whether the name, which may have come with a pack from anywhere, can be that of a file and stand in a script. When
/// it can't, `error` says why.
bool CheckShaderName(const wxString& name, wxString& error);

/// Makes an agent that puts a shader's pack into the Shaders folder of the game it is injected into. False, with an
/// error to show, when that can't be done under this name.
bool MakeShaderAgent(const wxString& name, std::span<const std::uint8_t> pack,
                     std::vector<PrayFormat::PrayChunk>& chunks, wxString& error);
