#pragma once

#include <wx/window.h>

/// The first control of a class in a window, and of these the first that is meant; null when there is none.
template<typename Kind>
Kind* Find(
    const wxWindow& window, bool (*isMeant)(const Kind&) = [](const Kind&) { return true; })
{
    for (wxWindow* child : window.GetChildren()) {
        auto* found = dynamic_cast<Kind*>(child);
        if (found && isMeant(*found))
            return found;
        if (Kind* inside = Find<Kind>(*child, isMeant))
            return inside;
    }
    return nullptr;
}
