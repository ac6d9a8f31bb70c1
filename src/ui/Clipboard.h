#pragma once

#include <wx/string.h>

/// Puts a text into the clipboard. What is there stays when the text is empty.
void CopyToClipboard(const wxString& text);
