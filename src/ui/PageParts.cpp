#include "ui/PageParts.h"

#include <wx/button.h>
#include <wx/panel.h>
#include <wx/statbox.h>
#include <wx/stattext.h>

#include <utility>

wxStaticBoxSizer& AddFrame(wxWindow& page, const wxString& title, int share)
{
    auto* frame = new wxStaticBoxSizer(wxVERTICAL, &page, title);
    page.GetSizer()->Add(frame, wxSizerFlags(share).Expand().Border(wxALL, page.FromDIP(4)));
    return *frame;
}

wxButton& ButtonRow::AddButton(const wxString& text, std::function<void()> onClick)
{
    auto* button = new wxButton(m_parent, wxID_ANY, text);
    button->Bind(wxEVT_BUTTON, [onClick = std::move(onClick)](wxCommandEvent&) { onClick(); });
    Add(button, wxSizerFlags().Border(wxRIGHT, m_parent->FromDIP(4)));
    return *button;
}

wxWindow* MakeEmptyPage(wxWindow* parent, const wxString& text)
{
    auto* page = new wxPanel(parent);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->AddStretchSpacer();
    rows->Add(new wxStaticText(page, wxID_ANY, text), wxSizerFlags().Centre().Border(wxALL, page->FromDIP(16)));
    rows->AddStretchSpacer();
    page->SetSizer(rows);
    return page;
}
