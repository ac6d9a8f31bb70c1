#pragma once

#include "ui/Pane.h"

/// Where a pane lies in a main window, whose layout shows and hides it. It is empty until somebody needs the pane: most
/// users show few of them, and all others would only make the program start later.
class PanePlace : public wxPanel
{
public:
    PanePlace(wxWindow* parent, const PaneKind& kind) : wxPanel(parent), m_kind(kind) {}

    /// The place of a pane that a main window has made.
    static PanePlace& Of(const Pane& pane) { return static_cast<PanePlace&>(*pane.GetParent()); }

    const PaneKind& GetKind() const { return m_kind; }
    /// Null while the place is empty.
    Pane* GetPane() const { return m_pane; }
    /// Makes the pane. The place must be empty.
    Pane& Fill(IAppFrame& frame);

private:
    const PaneKind& m_kind;
    Pane* m_pane = nullptr;
};
