#pragma once

#include "core/FileUtil.h"

#include <limits>

/// Reads an agent or object file whole, however large it is: users add pictures and sounds to such files, and what the
/// program has saved it must open again.
inline bool ReadDocumentFile(const wxString& path, std::vector<std::uint8_t>& data, wxString& error)
{
    return FileUtil::ReadFile(path, data, error, std::numeric_limits<std::uint64_t>::max());
}
