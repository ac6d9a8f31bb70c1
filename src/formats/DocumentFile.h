#pragma once

#include <wx/string.h>

#include <cstdint>
#include <vector>

/// Reads an agent or object file whole, however large it is: users add pictures and sounds to such files, and what the
/// program has saved it must open again. If a file doesn't begin like one of them, only the beginning is read: each
/// reader refuses that in its own words.
bool ReadDocumentFile(const wxString& path, std::vector<std::uint8_t>& data, wxString& error);
