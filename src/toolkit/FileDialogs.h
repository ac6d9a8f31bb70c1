#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string>
#include <vector>

class wxWindow;

/// All questions for files and folders. An answer is empty when the user cancels, or accepts without choosing anything.
/// Filters are written as wxWidgets wants them: "Scripts (*.cos)|*.cos|All Files (*.*)|*.*". They ignore case.

wxString AskForFile(wxWindow* parent, const wxString& title, const wxString& filters);
std::vector<wxString> AskForFiles(wxWindow* parent, const wxString& title, const wxString& filters);
wxString AskForFolder(wxWindow* parent, const wxString& title);

/// What becomes of a name that the user types for a new file.
enum class NewName
{
    GetsExtension, ///< that of the chosen filter, unless it has one of the offered extensions
    KeepsAny,      ///< the same, but any extension will do
};

/// Asks where to save a file. No file is replaced without asking.
wxString AskForSaveFile(wxWindow* parent, const wxString& title, const wxString& folder, const wxString& name,
                        const wxString& filters, NewName rule = NewName::GetsExtension);

/// Asks for a file to add something to, which may be a new one. A name without an extension gets that of the first
/// filter.
wxString AskForFileToExtend(wxWindow* parent, const wxString& title, const wxString& folder, const wxString& filters);

/// Asks before a file is replaced; true when there is none yet.
bool MayReplace(wxWindow* parent, const wxString& title, const wxString& path);

/// The path with the extension of a filter (from 0), unless it has one of any filter or the filter is for all files.
wxString AddExtension(const wxString& path, const wxString& filters, int filter);

/// Asks where to save a file of the games, and tells the user when that fails. The file's own name, in game text, may
/// come with a path, of which only the last part is proposed.
void ExportFile(wxWindow* parent, const wxString& title, const std::string& name, const wxString& filters,
                std::span<const std::uint8_t> data);

/// What to call a file of the games in any folder; empty when its name can't be used.
wxString ProposeFileName(const std::string& name);
