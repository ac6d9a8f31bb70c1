#include "toolkit/MenuPlace.h"

#include <wx/event.h>
#include <wx/window.h>

#include <algorithm>

wxPoint GetMenuPlace(const wxContextMenuEvent& event, const wxWindow& window, const wxPoint& keyboardPlace)
{
    if (event.GetPosition() != wxDefaultPosition)
        return window.ScreenToClient(event.GetPosition());
    const wxSize size = window.GetClientSize();
    return {std::clamp(keyboardPlace.x, 0, std::max(0, size.x)), std::clamp(keyboardPlace.y, 0, std::max(0, size.y))};
}
