#include "app/PanePlace.h"

#include "toolkit/AccessibleName.h"

#include <wx/sizer.h>

Pane& PanePlace::Fill(IAppFrame& frame)
{
    m_pane = m_kind.make(this, frame);
    for (wxWindow* control : m_pane->GetChildren()) {
        if (control->AcceptsFocus() && !HasAccessibleName(*control))
            SetAccessibleName(*control, m_kind.caption);
    }
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(m_pane, wxSizerFlags(1).Expand());
    SetSizer(sizer);
    Layout();
    return *m_pane;
}
