#pragma once

#include <wx/window.h>

#include <vector>

/// The controls of one class in a window, in the order in which they were made.
template<typename Kind>
std::vector<Kind*> FindAll(wxWindow& window)
{
    std::vector<Kind*> found;
    for (wxWindow* child : window.GetChildren()) {
        if (auto* kind = dynamic_cast<Kind*>(child))
            found.push_back(kind);
        const std::vector<Kind*> inside = FindAll<Kind>(*child);
        found.insert(found.end(), inside.begin(), inside.end());
    }
    return found;
}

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
