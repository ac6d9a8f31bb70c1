#pragma once

#include <wx/string.h>

/// The beginning of a text that may have any length, with " ..." where it goes on: as much as people read in a label, a
/// tip or a question. For more the toolkit needs seconds, and a window that has no room on the screen.
wxString ShortText(const wxString& text, std::size_t mostCharacters = 2000);

/// A message without its middle, where that would cover its buttons. At its end it asks its question, or says what went
/// wrong.
wxString ShortMessage(const wxString& message, int screenHeight);
