#include "ui/FramePickerDialog.h"

#include "core/ThemeColors.h"
#include "toolkit/WindowGeometry.h"
#include "ui/ToolWindow.h"

#include <wx/listbox.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

FramePickerDialog::FramePickerDialog(wxWindow* parent, const wxString& title,
                                     std::span<const CobImageCodec::SpriteFrameInfo> frames)
    : wxDialog(parent, wxID_ANY, title, wxDefaultPosition, wxDefaultSize, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER)
{
    auto* label = new wxStaticText(this, wxID_ANY,
                                   "This sprite file contains multiple frames.\n"
                                   "Select the frame to use as the COB picture:");
    wxArrayString rows;
    for (const CobImageCodec::SpriteFrameInfo& frame : frames)
        rows.Add(wxString::Format("Frame %zu  (%d x %d)", rows.size(), frame.width, frame.height));
    m_list = new wxListBox(this, wxID_ANY, wxDefaultPosition, wxDefaultSize, rows);
    if (!rows.empty())
        m_list->SetSelection(0);
    m_list->Bind(wxEVT_LISTBOX_DCLICK, [this](wxCommandEvent&) { EndModal(wxID_OK); });

    const wxSizerFlags spaced = wxSizerFlags().Border(wxALL, FromDIP(8));
    auto* contents = new wxBoxSizer(wxVERTICAL);
    contents->Add(label, spaced);
    contents->Add(m_list, wxSizerFlags(spaced).Proportion(1).Expand());
    contents->Add(CreateStdDialogButtonSizer(wxOK | wxCANCEL), wxSizerFlags(spaced).Expand());
    ApplyToolColours(*this, ThemeColors::Get());
    SetSizer(contents);
    SetSize(WindowGeometry::SizeForFont(*this, wxSize(360, 320)));
    CentreOnParent();
    m_list->SetFocus();
}

int FramePickerDialog::GetChoice() const
{
    return m_list->GetSelection();
}
