#include "editor/VariableDialogs.h"

#include "core/TextUtil.h"
#include "core/ThemeColors.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/WindowGeometry.h"
#include "ui/ToolWindow.h"

#include <wx/checkbox.h>
#include <wx/checklst.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

using namespace VariableDescriptions;

namespace {

std::string GetTrimmed(const wxTextCtrl& field)
{
    return std::string(Trim(field.GetValue().utf8_string()));
}

} // namespace

EditVariableDialog::EditVariableDialog(wxWindow* parent, const VarMeta& meta)
    : wxDialog(parent, wxID_ANY, "Edit Variable"),
      m_name(new wxTextCtrl(this, wxID_ANY, wxString::FromUTF8(meta.chunkName), wxDefaultPosition,
                            WindowGeometry::SizeForFont(*this, wxSize(260, -1)))),
      m_description(new wxTextCtrl(this, wxID_ANY, wxString::FromUTF8(meta.description)))
{
    const int gap = FromDIP(8);
    auto* fields = new wxFlexGridSizer(2, FromDIP(wxSize(8, 6)));
    fields->AddGrowableCol(1);
    const auto addField = [&](const wxString& label, wxTextCtrl* field) {
        fields->Add(new wxStaticText(this, wxID_ANY, label), wxSizerFlags().CentreVertical());
        SetAccessibleName(*field, label);
        fields->Add(field, wxSizerFlags().Expand());
    };
    addField("Name:", m_name);
    addField("Description:", m_description);

    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(new wxStaticText(this, wxID_ANY, "Metadata for " + wxString(meta.variable)),
              wxSizerFlags().Border(wxALL, gap));
    rows->Add(fields, wxSizerFlags(1).Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    rows->Add(CreateStdDialogButtonSizer(wxOK | wxCANCEL), wxSizerFlags().Expand().Border(wxALL, gap));
    ApplyToolColours(*this, ThemeColors::Get());
    SetSizerAndFit(rows);
    CentreOnParent();
    m_name->SetFocus();
}

std::string EditVariableDialog::GetChunkName() const
{
    return GetTrimmed(*m_name);
}

std::string EditVariableDialog::GetDescription() const
{
    return GetTrimmed(*m_description);
}

ConvertCommentsDialog::ConvertCommentsDialog(wxWindow* parent, std::vector<Definition> definitions)
    : wxDialog(parent, wxID_ANY, "Convert Comments to Metadata"),
      m_definitions(std::move(definitions)),
      m_list(
          new wxCheckListBox(this, wxID_ANY, wxDefaultPosition, WindowGeometry::SizeForFont(*this, wxSize(400, 180)))),
      m_areNames(new wxCheckBox(this, wxID_ANY, "Use comment text as variable names"))
{
    for (const Definition& definition : m_definitions) {
        const wxString row = wxString(definition.name) + wxString::FromUTF8("  —  ") +
                             wxString::FromUTF8(definition.description) +
                             wxString::Format("   (line %d)", definition.line + 1);
        m_list->Check(static_cast<unsigned int>(m_list->Append(row)));
    }
    auto* explanation = new wxStaticText(
        this, wxID_ANY, "Converting the selected comments moves them to the top of the file as *#VAR metadata.");
    explanation->Wrap(m_list->GetMinWidth());

    const int gap = FromDIP(10);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(explanation, wxSizerFlags().Border(wxALL, gap));
    rows->Add(m_list, wxSizerFlags(1).Expand().Border(wxLEFT | wxRIGHT, gap));
    rows->Add(m_areNames, wxSizerFlags().Border(wxALL, gap));
    rows->Add(CreateStdDialogButtonSizer(wxOK | wxCANCEL),
              wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    FindWindow(wxID_OK)->SetLabel("Convert Selected");
    ApplyToolColours(*this, ThemeColors::Get());
    SetSizerAndFit(rows);
    CentreOnParent();
    m_list->SetFocus();
}

std::vector<Definition> ConvertCommentsDialog::GetChosen() const
{
    std::vector<Definition> chosen;
    for (std::size_t i = 0; i < m_definitions.size(); ++i) {
        if (m_list->IsChecked(static_cast<unsigned int>(i)))
            chosen.push_back(m_definitions[i]);
    }
    return chosen;
}

bool ConvertCommentsDialog::AreNames() const
{
    return m_areNames->GetValue();
}
