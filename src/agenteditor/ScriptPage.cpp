#include "agenteditor/ScriptPage.h"

#include "agenteditor/AgentTexts.h"
#include "caos/ScriptFormatter.h"
#include "core/AutoRecovery.h"
#include "core/GameText.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptEditors.h"
#include "editor/ScriptText.h"
#include "formats/AgentLabels.h"
#include "toolkit/FileDialogs.h"
#include "toolkit/PageParts.h"
#include "toolkit/StyledText.h"
#include "toolkit/TextView.h"
#include "toolkit/WrappedLabel.h"
#include "ui/IAppFrame.h"

#include <wx/msgdlg.h>

ScriptPage::ScriptPage(wxWindow* parent, AgentPageHost& host) : AgentPage(parent, host)
{
    auto* buttons = new ButtonRow(this);
    buttons->AddButton("Open in Editor Tab", [this] { m_host.OpenItem(m_item); });
    buttons->AddButton("Export...", [this] { Export(); });
    m_scriptInfoLabel = new WrappedLabel(this);
    m_scriptInfoText = new TextView(this, "Script");

    const int gap = FromDIP(8);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(buttons, wxSizerFlags().Border(wxALL, gap));
    rows->Add(m_scriptInfoLabel, wxSizerFlags().Expand().Border(wxLEFT | wxRIGHT | wxBOTTOM, gap));
    rows->Add(m_scriptInfoText, wxSizerFlags(1).Expand().Border(wxALL, gap));
    SetSizer(rows);
}

void ScriptPage::ShowItem(const AgentItem& item)
{
    m_item = item;
    const AgentDocument& document = m_host.GetDocument();
    const CaosEditorPanel* tab = m_host.FindTab(item);
    m_scriptInfoLabel->ShowText(MakeScriptDisplayLabel(document, item.GetScript()) + " (read-only preview)");
    IAppFrame& frame = m_host.GetFrame();
    m_scriptInfoText->ShowText(
        tab ? tab->GetText()
            : FormatScriptForDisplay(*document.GetScript(item.GetScript()),
                                     *GetCommands(frame, GameForAgents(frame.GetGameVersion()))));
}

void ScriptPage::Export()
{
    const wxString name =
        AutoRecovery::SanitizeFilename(MakeScriptDisplayLabel(m_host.GetDocument(), m_item.GetScript())) + ".cos";
    wxWindow* window = wxGetTopLevelParent(this);
    const wxString path =
        AskForSaveFile(window, "Export Script", wxString(), name, "CAOS Scripts (*.cos)|*.cos|All Files (*.*)|*.*");
    wxString error;
    const std::string text = ScriptFormatter::ToCRLF(StyledText::GetBytes(*m_scriptInfoText));
    if (!path.empty() && (!MayTakePlaceOfFile(m_host.GetFrame(), path, error) ||
                          !WriteGameTextFile(path, wxString::FromUTF8(text), error)))
        wxMessageBox(error, "Export Failed", wxOK | wxICON_ERROR, window);
}
