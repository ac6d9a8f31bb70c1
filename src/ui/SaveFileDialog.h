#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string>

class wxWindow;

/// Asks where to save a file; empty when the user cancels. A name without one of the offered extensions gets that of
/// the chosen filter, and no file is replaced unasked. With `keepsOthers` a name may have any extension.
wxString AskForSaveFile(wxWindow* parent, const wxString& title, const wxString& folder, const wxString& name,
                        const wxString& filters, bool keepsOthers = false);

/// Asks before a file is replaced; true when there is none yet.
bool MayReplace(wxWindow* parent, const wxString& title, const wxString& path);

/// The path with the extension of a filter (from 0), unless it has one of any filter or the filter is for all files.
wxString AddExtension(const wxString& path, const wxString& filters, int filter);

/// Asks where to save a file of the games, and tells the user when that fails. The file's own name, in game text, may
/// come with a path, of which only the last part is proposed.
void ExportFile(wxWindow* parent, const wxString& title, const std::string& name, const wxString& filters,
                std::span<const std::uint8_t> data);

/// What to call a file of the games in any folder; empty when its name is none.
wxString ProposeFileName(const std::string& name);
