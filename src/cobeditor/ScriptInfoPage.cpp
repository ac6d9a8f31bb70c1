#include "cobeditor/ScriptInfoPage.h"

#include "cobeditor/CobTexts.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptText.h"
#include "formats/CobLabels.h"
#include "toolkit/PageParts.h"
#include "toolkit/TextView.h"
#include "toolkit/WrappedLabel.h"
#include "ui/IAppFrame.h"

#include <wx/button.h>
#include <wx/statbox.h>
#include <wx/stattext.h>

ScriptInfoPage::ScriptInfoPage(wxWindow* parent, CobPageHost& host) : CobPage(parent, host)
{
    SetSizer(new wxBoxSizer(wxVERTICAL));
    wxStaticBoxSizer& frame = AddFrame(*this, "Script", 1);
    wxWindow* box = frame.GetStaticBox();
    m_name = new WrappedLabel(box);
    auto* hint = new WrappedLabel(box);
    hint->ShowText("Double-click the script in the tree to open it in the script editor.");
    m_open = new wxButton(box, wxID_ANY, "Open in Editor");
    m_open->Bind(wxEVT_BUTTON, [this](wxCommandEvent&) { m_host.OpenItem(m_item); });
    m_text = new TextView(box, "Preview:");

    const wxSizerFlags spaced = wxSizerFlags().Border(wxALL, FromDIP(4));
    frame.Add(m_name, wxSizerFlags(spaced).Expand());
    frame.Add(hint, wxSizerFlags(spaced).Expand());
    frame.Add(m_open, spaced);
    frame.Add(new wxStaticText(box, wxID_ANY, "Preview:"), spaced);
    frame.Add(m_text, wxSizerFlags(spaced).Proportion(1).Expand());
}

void ScriptInfoPage::ShowItem(const CobItem& item)
{
    m_item = item;
    const CobDocument& document = m_host.GetDocument();
    const CobScriptId script = item.GetScript();
    const CaosEditorPanel* tab = m_host.FindTab(item);
    const bool isThere = tab || document.GetScript(script);
    m_name->ShowText(MakeScriptDisplayLabel(document, script));
    m_open->Enable(isThere);
    m_text->ShowText(tab ? tab->GetText()
                     : isThere
                         ? FormatScriptForDisplay(document, script, *GetCommands(m_host.GetFrame(), GetGame(document)))
                         : wxString("(no content)"));
}
