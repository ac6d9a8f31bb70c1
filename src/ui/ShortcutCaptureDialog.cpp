#include "ui/ShortcutCaptureDialog.h"

#include "ui/Shortcuts.h"
#include "ui/WindowGeometry.h"

#include <wx/button.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

ShortcutCaptureDialog::ShortcutCaptureDialog(wxWindow* parent, const wxString& commandLabel,
                                             const wxString& currentAccelerator)
    : wxDialog(parent, wxID_ANY, "Set Shortcut"), m_shortcut(currentAccelerator)
{
    const int border = FromDIP(12);
    const auto below = wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, border);

    auto* prompt = new wxStaticText(this, wxID_ANY, wxString());
    prompt->SetLabelText("Press the new shortcut for \"" + commandLabel + "\".");

    m_value = new wxStaticText(this, wxID_ANY, currentAccelerator.empty() ? "(unbound)" : currentAccelerator,
                               wxDefaultPosition, wxDefaultSize, wxALIGN_CENTRE_HORIZONTAL);
    wxFont font = m_value->GetFont();
    font.SetPointSize(font.GetPointSize() + 3);
    m_value->SetFont(font.Bold());

    auto* hint =
        new wxStaticText(this, wxID_ANY, "Escape cancels. Use Remove to leave the command without a shortcut.");
    hint->Wrap(WindowGeometry::SizeForFont(*this, wxSize(280, 0)).x);

    auto* buttons = new wxBoxSizer(wxHORIZONTAL);
    buttons->Add(new wxButton(this, wxID_REMOVE, "Remove"), wxSizerFlags().Border(wxRIGHT, FromDIP(8)));
    buttons->AddStretchSpacer();
    buttons->Add(new wxButton(this, wxID_CANCEL, "Cancel"));

    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(prompt, wxSizerFlags().Border(wxALL, border));
    sizer->Add(m_value, below);
    sizer->Add(hint, below);
    sizer->Add(buttons, below);
    SetSizerAndFit(sizer);
    CentreOnParent();

    Bind(wxEVT_CHAR_HOOK, &ShortcutCaptureDialog::OnCharHook, this);
    Bind(wxEVT_BUTTON, &ShortcutCaptureDialog::OnRemove, this, wxID_REMOVE);
}

void ShortcutCaptureDialog::OnCharHook(wxKeyEvent& event)
{
    if (event.GetKeyCode() == WXK_ESCAPE)
        return EndModal(wxID_CANCEL);
    // All other keys stay here, also those that can't be a shortcut.
    const wxString shortcut = Shortcuts::FromKey(event.GetKeyCode(), event.GetModifiers());
    if (shortcut.empty())
        return;
    m_shortcut = shortcut;
    m_value->SetLabelText(shortcut);
    EndModal(wxID_OK);
}

void ShortcutCaptureDialog::OnRemove(wxCommandEvent&)
{
    m_shortcut.clear();
    EndModal(wxID_OK);
}
