#include "toolkit/WrappedLabel.h"

#include "toolkit/AccessibleName.h"
#include "toolkit/ShortText.h"

// A word that is too long for a line is shortened.
WrappedLabel::WrappedLabel(wxWindow* parent, long alignment)
    : wxStaticText(parent, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize,
                   wxST_ELLIPSIZE_MIDDLE | wxST_NO_AUTORESIZE | alignment)
{
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        if (event.GetSize().x == m_width)
            return;
        m_width = event.GetSize().x;
        CallAfter([this] { Wrap(); }); // The sizer is still at work.
    });
}

void WrappedLabel::ShowText(const wxString& whole)
{
    const wxString text = ShortText(whole);
    if (text == m_text)
        return;
    m_text = text;
    SetAccessibleName(*this, text);
    SetToolTip(text);
    Wrap();
}

void WrappedLabel::Wrap()
{
    SetLabelText(m_text);
    if (m_width > 0)
        wxStaticText::Wrap(m_width);
    const wxSize room(1, m_text.empty() ? 0 : GetTextExtent(GetLabelText()).y);
    if (room == GetMinSize())
        return;
    SetMinSize(room);
    wxWindow* page = GetParent();
    while (!page->GetSizer() && !page->IsTopLevel()) // The label may stand in a frame, or the page be in the making.
        page = page->GetParent();
    page->Layout();
}
