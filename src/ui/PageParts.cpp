#include "ui/PageParts.h"

#include "ui/WrappedLabel.h"

#include <gtk/gtk.h>
#include <wx/button.h>
#include <wx/panel.h>
#include <wx/statbox.h>

#include <utility>

ScrolledPage::ScrolledPage(wxWindow* parent)
    : wxScrolledWindow(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxHSCROLL | wxVSCROLL | wxTAB_TRAVERSAL)
{
    SetScrollRate(FromDIP(10), FromDIP(10));
    gtk_scrolled_window_set_overlay_scrolling(GTK_SCROLLED_WINDOW(m_widget), false); // So all see that there is more.
}

bool ScrolledPage::ShouldScrollToChildOnFocus(wxWindow*)
{
    GdkEvent* event = gtk_get_current_event();
    const bool isClick = event && event->type == GDK_BUTTON_PRESS;
    if (event)
        gdk_event_free(event);
    return !isClick;
}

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
    auto* label = new WrappedLabel(page, wxALIGN_CENTRE_HORIZONTAL);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->AddStretchSpacer();
    rows->Add(label, wxSizerFlags().Expand().Border(wxALL, page->FromDIP(16)));
    rows->AddStretchSpacer();
    page->SetSizer(rows);
    label->ShowText(text);
    return page;
}
