#pragma once

#include <wx/string.h>

/// Puts a text into the clipboard. What is there stays when the text is empty.
void CopyToClipboard(const wxString& text);

/// Hands the text that was copied here to the desktop, if that has a place for it. Otherwise it goes with the program.
void KeepClipboardAfterEnd();
