#include "ui/ContainerScriptDialog.h"

#include "core/ThemeColors.h"
#include "toolkit/WindowGeometry.h"
#include "ui/ToolWindow.h"

#include <wx/button.h>
#include <wx/checklst.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

ContainerScriptDialog::ContainerScriptDialog(wxWindow* parent, const wxString& fileName,
                                             std::span<const ContainerScript> scripts)
    : wxDialog(parent, wxID_ANY, "Open Scripts from " + fileName, wxDefaultPosition, wxDefaultSize,
               wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER)
{
    auto* label =
        new wxStaticText(this, wxID_ANY, wxString::Format("Select scripts to open (%zu available):", scripts.size()));
    wxArrayString names;
    for (const ContainerScript& script : scripts)
        names.Add(script.name);
    m_list = new wxCheckListBox(this, wxID_ANY, wxDefaultPosition, WindowGeometry::SizeForFont(*this, wxSize(400, 250)),
                                names);
    CheckAll(true);
    if (!names.empty())
        m_list->SetSelection(0);
    m_list->Bind(wxEVT_KEY_DOWN, &ContainerScriptDialog::OnKeyDown, this);
    auto* all = new wxButton(this, wxID_ANY, "Select All");
    auto* none = new wxButton(this, wxID_ANY, "Select None");
    all->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { CheckAll(true); });
    none->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { CheckAll(false); });

    const int gap = FromDIP(10);
    auto* buttons = new wxBoxSizer(wxHORIZONTAL);
    buttons->Add(all, wxSizerFlags().Border(wxRIGHT, gap / 2));
    buttons->Add(none);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(label, wxSizerFlags().Border(wxALL, gap));
    rows->Add(m_list, wxSizerFlags(1).Expand().Border(wxLEFT | wxRIGHT, gap));
    rows->Add(buttons, wxSizerFlags().Border(wxALL, gap));
    rows->Add(CreateStdDialogButtonSizer(wxOK | wxCANCEL),
              wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    ApplyToolColours(*this, ThemeColors::Get());
    SetSizerAndFit(rows);
    CentreOnParent();
    m_list->SetFocus();
}

std::vector<int> ContainerScriptDialog::GetChoice() const
{
    wxArrayInt checked;
    m_list->GetCheckedItems(checked);
    return {checked.begin(), checked.end()};
}

void ContainerScriptDialog::OnKeyDown(wxKeyEvent& event)
{
    // GTK's list ticks a name with Space only until one was clicked.
    const int row = m_list->GetSelection();
    if (event.GetKeyCode() == WXK_SPACE && row != wxNOT_FOUND)
        m_list->Check(static_cast<unsigned>(row), !m_list->IsChecked(static_cast<unsigned>(row)));
    else
        event.Skip();
}

void ContainerScriptDialog::CheckAll(bool check)
{
    for (unsigned i = 0; i < m_list->GetCount(); ++i)
        m_list->Check(i, check);
}
