#include "ui/ToolWindow.h"

#include "toolkit/AccessibleName.h"
#include "toolkit/ToolkitColour.h"
#include "toolkit/WindowGeometry.h"

#include <wx/accel.h>
#include <wx/bookctrl.h>
#include <wx/checkbox.h>
#include <wx/html/htmlwin.h>
#include <wx/listbox.h>
#include <wx/listctrl.h>
#include <wx/statbox.h>
#include <wx/textctrl.h>

#include <utility>

namespace {

template<typename... Kinds>
bool IsOneOf(const wxWindow& window)
{
    return (... || dynamic_cast<const Kinds*>(&window));
}

void SetColours(wxWindow& window, const Colour& background, const Colour& text)
{
    window.SetBackgroundColour(ToToolkitColour(background));
    window.SetForegroundColour(ToToolkitColour(text));
}

} // namespace

ToolWindow::ToolWindow(wxWindow* parent, const wxString& title, const wxSize& size, long style)
    : wxFrame(parent, wxID_ANY, title, wxDefaultPosition, wxDefaultSize, style)
{
    SetSize(WindowGeometry::SizeForFont(*this, size));
    SetKeys({});
    Bind(
        wxEVT_MENU, [this](wxCommandEvent&) { Close(); }, wxID_CLOSE);
    Bind(wxEVT_CLOSE_WINDOW, &ToolWindow::OnClose, this);
}

bool ToolWindow::Show(bool show)
{
    if (show && !std::exchange(m_isFitted, true)) {
        WindowGeometry::FitToFont(*this);
        NameFieldsAfterLabels(*this);
        CentreOnParent();
    }
    return wxFrame::Show(show);
}

void ToolWindow::ApplyTheme(const ThemeColors& theme)
{
    ApplyToolColours(*this, theme);
    Refresh();
}

void ToolWindow::SetKeys(std::vector<wxAcceleratorEntry> keys)
{
    keys.emplace_back(wxACCEL_CTRL, 'W', wxID_CLOSE);
    SetAcceleratorTable(wxAcceleratorTable(static_cast<int>(keys.size()), keys.data()));
}

void ToolWindow::SetAlwaysOnTop(bool onTop)
{
    if (onTop != IsAlwaysOnTop())
        ToggleWindowStyle(wxSTAY_ON_TOP);
}

void ToolWindow::BringUp()
{
    Show();
    Raise();
    if (!m_searchField)
        return;
    // The window may only just be coming up, and would give the keyboard to its first control.
    CallAfter([this] {
        m_searchField->SetFocus();
        m_searchField->SelectAll();
    });
}

wxCheckBox* ToolWindow::CreateAlwaysOnTopBox(wxWindow* parent)
{
    auto* box = new wxCheckBox(parent, wxID_ANY, "Always on Top");
    // On a surface that has its colours already, it would keep those when the theme changes.
    box->SetForegroundColour(wxNullColour);
    box->Bind(wxEVT_CHECKBOX, [this](wxCommandEvent& event) { SetAlwaysOnTop(event.IsChecked()); });
    return box;
}

void ToolWindow::OnClose(wxCloseEvent& event)
{
    if (!event.CanVeto()) {
        Destroy();
        return;
    }
    event.Veto();
    if (MayClose())
        Hide();
}

void ApplyToolColours(wxWindow& window, const ThemeColors& theme)
{
    if (IsOneOf<wxListCtrl>(window)) { // Without a colour it would show what it lies on.
        const PanelColours colours(theme);
        window.SetBackgroundColour(colours.background);
        window.SetForegroundColour(colours.text);
        return;
    }
    if (IsOneOf<wxTextCtrl, wxListBox, wxHtmlWindow>(window)) {
        SetColours(window, theme.panelBackground, theme.panelText);
        return;
    }
    // Other controls take over what they lie on, or the desktop's colours, and so still look disabled when they are.
    if (IsOneOf<wxControl>(window) && !IsOneOf<wxBookCtrlBase, wxStaticBox>(window))
        return;
    SetColours(window, theme.controlBackground, theme.controlText);
    for (wxWindow* child : window.GetChildren()) {
        if (!child->IsTopLevel())
            ApplyToolColours(*child, theme);
    }
}
