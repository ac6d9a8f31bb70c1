#include "agenteditor/DescriptionPage.h"

#include "formats/AgentTables.h"
#include "formats/Positions.h"
#include "toolkit/AccessibleName.h"
#include "toolkit/FieldGrid.h"
#include "toolkit/WrappingText.h"

#include <wx/choice.h>
#include <wx/msgdlg.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

#include <algorithm>

DescriptionPage::DescriptionPage(wxWindow* parent, AgentPageHost& host)
    : AgentBlockPage(parent, host), m_descriptionLanguageChoice(new wxChoice(this, wxID_ANY))
{
    for (const DescriptionLanguage& language : kDescriptionLanguages)
        m_descriptionLanguageChoice->Append(language.name);
    m_descriptionLanguageChoice->SetSelection(0); // An empty field would be too low for a large font.
    SetAccessibleName(*m_descriptionLanguageChoice, "Language:");
    LeaveWheelToPage(*m_descriptionLanguageChoice);
    m_descriptionLanguageChoice->Bind(wxEVT_CHOICE, [this](wxCommandEvent&) { TakeLanguage(); });

    auto* text = new WrappingText(this);
    SetAccessibleName(*text, "Description text:");
    m_fields.Bind(*text, [this] {
        AgentDescription* description = GetDescription();
        return description ? &description->text : nullptr;
    });

    const int gap = FromDIP(4);
    auto* row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(new wxStaticText(this, wxID_ANY, "Language:"), wxSizerFlags().CentreVertical().Border(wxRIGHT, 2 * gap));
    row->Add(m_descriptionLanguageChoice);
    GetSizer()->Add(row, wxSizerFlags().Border(wxALL, gap));
    GetSizer()->Add(new wxStaticText(this, wxID_ANY, "Description text:"), wxSizerFlags().Border(wxLEFT | wxTOP, gap));
    GetSizer()->Add(text, wxSizerFlags(1).Expand().Border(wxALL, gap));
}

void DescriptionPage::ShowItem(const AgentItem& item)
{
    AgentBlockPage::ShowItem(item);
    m_descriptionLanguageChoice->SetSelection(GetDescription()->language);
}

AgentDescription* DescriptionPage::GetDescription() const
{
    AgentBlock* block = GetBlock();
    return block ? ItemAt(block->descriptions, m_item.index) : nullptr;
}

void DescriptionPage::TakeLanguage()
{
    AgentDescription* description = GetDescription();
    const int chosen = m_descriptionLanguageChoice->GetSelection();
    if (!description || chosen == description->language)
        return;
    const auto& descriptions = GetBlock()->descriptions;
    if (std::ranges::find(descriptions, chosen, &AgentDescription::language) != descriptions.end()) {
        m_descriptionLanguageChoice->SetSelection(description->language);
        wxMessageBox(wxString::Format("This agent already has a description in %s. Choose a different language.",
                                      DescriptionLanguageName(chosen)),
                     "Duplicate Description Language", wxOK | wxICON_INFORMATION, wxGetTopLevelParent(this));
        return;
    }
    description->language = chosen;
    OnEdited();
}
