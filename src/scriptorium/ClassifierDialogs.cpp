#include "scriptorium/ClassifierDialogs.h"

#include "core/TextUtil.h"
#include "core/ThemeColors.h"
#include "toolkit/WindowGeometry.h"
#include "ui/ToolWindow.h"

#include <wx/msgdlg.h>
#include <wx/settings.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

namespace {

bool ReadNumber(const wxString& text, int& number)
{
    return TryParseInt(text.utf8_string(), number) && number >= 0;
}

} // namespace

ClassifierDialog::ClassifierDialog(wxWindow* parent, const Texts& texts)
    : wxDialog(parent, wxID_ANY, texts.title), m_messageTitle(texts.messageTitle)
{
    const int gap = FromDIP(10);
    auto* row = new wxBoxSizer(wxHORIZONTAL);
    for (const wxString& label : texts.fields) {
        auto* column = new wxBoxSizer(wxVERTICAL);
        column->Add(new wxStaticText(this, wxID_ANY, label));
        auto* field = new wxTextCtrl(this, wxID_ANY, wxString(), wxDefaultPosition,
                                     WindowGeometry::SizeForFont(*this, wxSize(60, -1)));
        column->Add(field, wxSizerFlags().Expand().Border(wxTOP, FromDIP(3)));
        row->Add(column, wxSizerFlags(1).Border(wxRIGHT, gap));
        m_fields.push_back(field);
    }
    for (std::size_t i = 0; i < m_fields.size(); ++i) {
        m_fields[i]->Bind(wxEVT_CHAR, [this, i](wxKeyEvent& event) {
            if (event.GetKeyCode() != WXK_SPACE) {
                event.Skip();
            } else if (i + 1 < m_fields.size()) {
                m_fields[i + 1]->SetFocus();
                m_fields[i + 1]->SelectAll();
            }
        });
    }
    auto* hint = new wxStaticText(this, wxID_ANY, texts.hint);

    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(row, wxSizerFlags().Expand().Border(wxALL, gap));
    rows->Add(hint, wxSizerFlags().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    rows->Add(CreateStdDialogButtonSizer(wxOK | wxCANCEL),
              wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    ApplyToolColours(*this, ThemeColors::Get());
    hint->SetForegroundColour(wxSystemSettings::GetColour(wxSYS_COLOUR_GRAYTEXT));
    SetSizerAndFit(rows);
    CentreOnParent();
    m_fields.front()->SetFocus();
}

wxString ClassifierDialog::GetText(std::size_t field) const
{
    return m_fields[field]->GetValue();
}

bool ClassifierDialog::Refuse(std::size_t field, const wxString& message)
{
    wxMessageBox(message, m_messageTitle, wxOK | wxICON_WARNING, this);
    m_fields[field]->SetFocus();
    return false;
}

bool ClassifierDialog::TransferDataFromWindow()
{
    if (!ReadNumber(GetText(0), family))
        return Refuse(0, "Family must be a non-negative integer.");
    if (!ReadNumber(GetText(1), genus))
        return Refuse(1, "Genus must be a non-negative integer.");
    if (!ReadNumber(GetText(2), species))
        return Refuse(2, "Species must be a non-negative integer.");
    return true;
}

GoToClassifierDialog::GoToClassifierDialog(wxWindow* parent)
    : ClassifierDialog(parent, {.title = "Go To Classifier",
                                .messageTitle = "Go To Classifier",
                                .hint = "Event is optional. Leave blank to navigate to the species in the tree.",
                                .fields = {"Family:", "Genus:", "Species:", "Event:"}})
{}

bool GoToClassifierDialog::TransferDataFromWindow()
{
    if (!ClassifierDialog::TransferDataFromWindow())
        return false;
    const wxString text = GetText(3).Trim();
    event = -1;
    return text.empty() || ReadNumber(text, event) || Refuse(3, "Event must be a non-negative integer or blank.");
}

FindReferencesDialog::FindReferencesDialog(wxWindow* parent)
    : ClassifierDialog(parent, {.title = "Find References to Classifier",
                                .messageTitle = "Find References",
                                .hint = "Use 0 for any family, genus, or species.",
                                .fields = {"Family:", "Genus:", "Species:"}})
{}
