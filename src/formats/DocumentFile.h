#pragma once

#include <wx/string.h>

#include <cstdint>
#include <vector>

/// Reads an agent or object file whole, however large it is: users add pictures and sounds to such files, and what the
/// program has saved it must open again. Of a file that begins like none of them only the beginning is read. Each
/// reader refuses that, and has its own words for it.
bool ReadDocumentFile(const wxString& path, std::vector<std::uint8_t>& data, wxString& error);
