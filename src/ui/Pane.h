#pragma once

#include "ui/IAppFrame.h"
#include "ui/WindowFollower.h"

#include <wx/panel.h>

#include <typeinfo>

/// A pane beside the documents, as the main window that hosts it sees it.
class Pane : public wxPanel, public WindowFollower
{
public:
    using wxPanel::wxPanel;

    /// The pane has come up, or is hidden now. Panes that ask the game again and again do so only in between.
    virtual void OnShown(bool) {}
};

enum class PaneSide
{
    Left,
    Right,
    Bottom,
};

/// A pane as its capability adds it to a main window.
struct PaneKind
{
    const char* name; ///< stands in the saved layout, so it never changes
    const char* caption;
    int command; ///< of the View menu; shows and hides the pane
    PaneSide side;
    int size; ///< across its side, as are the smallest size and all sizes here: in pixels of a usual screen
    int smallestSize;
    bool isShown = false; ///< at the first start
    bool canBePinned = true;
    bool (*isOffered)(GameVersion game) = nullptr; ///< whether a game has a use for it; empty when all have
    const std::type_info* type;                    ///< the class of what `make` returns
    Pane* (*make)(wxWindow* parent, IAppFrame& frame);
};

template<typename Kind>
Pane* MakePane(wxWindow* parent, IAppFrame& frame)
{
    return new Kind(parent, frame);
}

/// The pane of a class, which is made if nobody has needed it before. Null when the window has none.
template<typename Kind>
Kind* GetPane(IAppFrame& frame)
{
    return static_cast<Kind*>(frame.NeedPane(typeid(Kind)));
}

/// The pane of a class, for those who have something to say to it only if it is there.
template<typename Kind>
Kind* FindPane(const IAppFrame& frame)
{
    for (Pane* pane : frame.GetPanes()) {
        if (auto* found = dynamic_cast<Kind*>(pane))
            return found;
    }
    return nullptr;
}

/// \name Showing and hiding the pane of a class
/// @{
template<typename Kind>
void ShowPane(IAppFrame& frame, bool show = true)
{
    if (Pane* pane = show ? GetPane<Kind>(frame) : FindPane<Kind>(frame))
        frame.ShowPane(*pane, show);
}

template<typename Kind>
bool IsPaneShown(const IAppFrame& frame)
{
    const Pane* pane = FindPane<Kind>(frame);
    return pane && frame.IsPaneShown(*pane);
}

template<typename Kind>
void TogglePane(IAppFrame& frame)
{
    ShowPane<Kind>(frame, !IsPaneShown<Kind>(frame));
}
/// @}
