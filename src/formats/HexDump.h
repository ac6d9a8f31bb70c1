#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>

/// The first bytes of something unknown, in rows of 16 as numbers and as characters. A last line says how much more
/// there is.
wxString HexDump(std::span<const std::uint8_t> data);
