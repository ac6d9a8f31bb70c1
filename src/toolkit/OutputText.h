#pragma once

#include <wx/font.h>

#include <functional>

class wxContextMenuEvent;
class wxTextCtrl;

/// What the read-only texts of the panes share, which tell what has happened.
namespace OutputText {

/// Such a text is a little smaller than one that the user writes.
wxFont MakeFont(const wxString& face, int size, int zoom);
void SetFont(wxTextCtrl& text, const wxString& face, int size, int zoom);

/// Removes so many characters from the beginning.
void RemoveStart(wxTextCtrl& text, long count);

/// Lets the user copy the text and clear it.
void ShowMenu(wxTextCtrl& text, const wxContextMenuEvent& event, const std::function<void()>& clear);

} // namespace OutputText
