#include "patches/NotesBar.h"

#include "toolkit/AccessibleName.h"
#include "toolkit/WrappingText.h"

#include <gtk/gtk.h>
#include <wx/artprov.h>
#include <wx/button.h>
#include <wx/sizer.h>
#include <wx/statbmp.h>

#include <algorithm>
#include <utility>

static constexpr int kMostLines = 3;

NotesBar::NotesBar(wxWindow* parent, std::function<void()> closed) : wxPanel(parent), m_closed(std::move(closed))
{
    auto* icon = new wxStaticBitmap(this, wxID_ANY, wxArtProvider::GetBitmapBundle(wxART_INFORMATION, wxART_BUTTON));
    m_text = new WrappingText(this, wxTE_READONLY | wxBORDER_NONE);
    // A scroll bar that doesn't hide shows that there is more to read.
    gtk_scrolled_window_set_overlay_scrolling(GTK_SCROLLED_WINDOW(m_text->GetHandle()), FALSE);
    SetAccessibleName(*m_text, "What you should know");
    auto* close = new wxButton(this, wxID_ANY, "Close", wxDefaultPosition, wxDefaultSize, wxBU_EXACTFIT);
    close->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { Dismiss(); });

    const int gap = FromDIP(8);
    auto* row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(icon, wxSizerFlags().CenterVertical().Border(wxALL, gap));
    row->Add(m_text, wxSizerFlags(1).Expand().Border(wxTOP | wxBOTTOM, gap));
    row->Add(close, wxSizerFlags().CenterVertical().Border(wxALL, gap));
    SetSizer(row);
    Hide();
}

void NotesBar::ShowNotes(const wxString& notes)
{
    m_text->ChangeValue(notes);
    m_text->ShowPosition(0);
    const int lines = std::min(static_cast<int>(notes.Freq('\n')) + 1, kMostLines);
    m_text->SetMinSize(wxSize(-1, (lines + 1) * m_text->GetCharHeight()));
    Show();
    GetParent()->Layout();
}

void NotesBar::Dismiss()
{
    Hide();
    GetParent()->Layout();
    m_closed();
}
