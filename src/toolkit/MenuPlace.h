#pragma once

#include <wx/gdicmn.h>

class wxContextMenuEvent;
class wxWindow;

/// Where in a window its menu comes up: at the pointer, or, if the user asked for it with a key, at the place that the
/// keyboard works on. When that is scrolled out of view, as near to it as the window goes.
wxPoint GetMenuPlace(const wxContextMenuEvent& event, const wxWindow& window, const wxPoint& keyboardPlace);
