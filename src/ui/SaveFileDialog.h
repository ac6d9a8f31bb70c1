#pragma once

#include <wx/string.h>

class wxWindow;

/// Asks where to save a file; empty when the user cancels. A name without one of the offered extensions gets that of
/// the chosen filter, and no file is replaced unasked. With `keepsOthers` a name may have any extension.
wxString AskForSaveFile(wxWindow* parent, const wxString& title, const wxString& folder, const wxString& name,
                        const wxString& filters, bool keepsOthers = false);

/// The path with the extension of a filter (from 0), unless it has one of any filter or the filter is for all files.
wxString AddExtension(const wxString& path, const wxString& filters, int filter);
