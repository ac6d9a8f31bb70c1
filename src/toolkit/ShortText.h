#pragma once

#include <wx/string.h>

/// The beginning of a text that may have any length, with " ..." where it goes on: as much as people read in a label, a
/// tip or a question. With more, GTK needs seconds, and a window too large for the screen.
wxString ShortText(const wxString& text, std::size_t mostCharacters = 2000);

/// A message without its middle, where the whole would leave no room for its buttons. The end stays, as it asks the
/// question or says what went wrong.
wxString ShortMessage(const wxString& message, int screenHeight);
