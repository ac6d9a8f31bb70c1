#include "toolkit/FadingToast.h"

#include <gtk/gtk.h>
#include <wx/display.h>
#include <wx/panel.h>
#include <wx/settings.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

#include <algorithm>

namespace {

constexpr int kTickMs = 30;
constexpr int kHoldTicks = 30;
constexpr int kHoldTicksWithoutFading = 60;
constexpr int kAlphaStep = 8;
constexpr int kMostWidth = 600;

/// How long people take to read a text.
int TicksToRead(const wxString& text)
{
    constexpr int kMsPerLetter = 50;
    return static_cast<int>(text.length()) * kMsPerLetter / kTickMs;
}

} // namespace

FadingToast::FadingToast(wxWindow* parent)
    : wxPopupWindow(parent, wxBORDER_NONE),
      m_panel(new wxPanel(this, wxID_ANY, wxDefaultPosition, wxDefaultSize, wxBORDER_SIMPLE)),
      m_label(new wxStaticText(m_panel, wxID_ANY, wxString())),
      m_timer(this),
      m_canFade(gdk_screen_is_composited(gtk_widget_get_screen(GetHandle())))
{
    m_panel->SetBackgroundColour(wxSystemSettings::GetColour(wxSYS_COLOUR_INFOBK));
    m_label->SetForegroundColour(wxSystemSettings::GetColour(wxSYS_COLOUR_INFOTEXT));

    auto* inner = new wxBoxSizer(wxHORIZONTAL);
    inner->Add(m_label, 0, wxALL, 6);
    m_panel->SetSizer(inner);
    auto* outer = new wxBoxSizer(wxVERTICAL);
    outer->Add(m_panel, 1, wxEXPAND);
    SetSizer(outer);
    Bind(wxEVT_TIMER, &FadingToast::OnTick, this);
}

void FadingToast::ShowMessageRightAligned(const wxString& text, int rightX, int y)
{
    m_timer.Stop();
    m_label->SetLabelText(text);
    m_label->Wrap(FromDIP(kMostWidth));
    m_panel->Layout();
    Fit();

    const int found = wxDisplay::GetFromPoint(wxPoint(rightX, y));
    const wxRect area = wxDisplay(found == wxNOT_FOUND ? 0u : static_cast<unsigned>(found)).GetClientArea();
    const int right = std::min(rightX, area.GetRight());
    Move(std::max(right - GetSize().x, area.x), y, wxSIZE_ALLOW_MINUS_ONE);

    ShowAlpha(255);
    m_holdTicks = std::max(m_canFade ? kHoldTicks : kHoldTicksWithoutFading, TicksToRead(text));
    Show();
    m_timer.Start(kTickMs);
}

void FadingToast::OnTick(wxTimerEvent&)
{
    if (m_holdTicks > 0 && (--m_holdTicks > 0 || m_canFade))
        return;
    if (m_canFade && m_alpha > kAlphaStep)
        return ShowAlpha(m_alpha - kAlphaStep);
    m_timer.Stop();
    Hide();
}

void FadingToast::ShowAlpha(int alpha)
{
    m_alpha = alpha;
    gtk_widget_set_opacity(GetHandle(), alpha / 255.0);
}
