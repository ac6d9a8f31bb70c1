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
