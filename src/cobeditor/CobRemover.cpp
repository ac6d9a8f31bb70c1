// How remove scripts go to files of their own and come from there.

#include "cobeditor/CobCommands.h"
#include "cobeditor/CobEditorPanel.h"
#include "formats/CobIO.h"
#include "toolkit/FileDialogs.h"

namespace {

bool Fail(wxString& error, const wxString& text)
{
    error = text;
    return false;
}

CobDocument MakeRemover(const CobAgent& agent)
{
    CobAgent remover;
    remover.quantityAvailable = 255;
    remover.name = agent.name.substr(0, agent.name.find_last_not_of('\0') + 1) + " Remover";
    remover.installScripts = {agent.removeScript};
    CobDocument document;
    document.version = CobDocument::Version::C1;
    document.agents.push_back(std::move(remover));
    return document;
}

} // namespace

void CobCommands::ExportRemover()
{
    const wxString path = m_editor.GetFilePath();
    const wxString name = path.empty() ? wxString() : wxFileName(path).GetName() + "_remover.rcb";
    const wxString target =
        AskForSaveFile(m_editor.GetFrame().GetFrame(), "Export Remover as RCB", wxString(), name, kRemoverFilters);
    wxString error;
    if (!target.empty() && !ExportRemoverTo(target, error))
        Complain(error, "Export Failed");
}

bool CobCommands::ExportRemoverTo(const wxString& path, wxString& error)
{
    if (m_editor.GetDocument().version != CobDocument::Version::C2)
        return Fail(error, "Only Creatures 2 COBs support exporting a remove script as an RCB.");
    if (m_editor.GetDocument().agents.empty())
        return Fail(error, "COB has no agents to export a remover from");
    const std::optional<CobDocument> document = m_editor.MakeCopyWithTexts(error);
    if (!document)
        return false;
    if (document->agents.front().removeScript.empty())
        return Fail(error, "This COB has no remove script to export");
    if (FindDocument(m_editor.GetFrame(), path))
        return Fail(error, "The file is open in a tab.");
    std::vector<std::uint8_t> bytes;
    return CobIO::SaveCobToBuffer(MakeRemover(document->agents.front()), bytes, error) &&
           FileUtil::AtomicWrite(path, bytes, error);
}

void CobCommands::ImportRemover()
{
    const wxString path = AskForFile(m_editor.GetFrame().GetFrame(), "Import Remover from RCB",
                                     "RCB / COB Files (*.rcb;*.cob)|*.rcb;*.cob|All Files (*.*)|*.*");
    wxString error;
    if (!path.empty() && !ImportRemoverFrom(path, error))
        Complain(error, "Import Failed");
}

bool CobCommands::ImportRemoverFrom(const wxString& path, wxString& error)
{
    CobDocument& document = m_editor.GetDocument();
    if (document.version != CobDocument::Version::C2)
        return Fail(error, "Only Creatures 2 COBs support importing a remove script from an RCB.");
    if (document.agents.empty())
        return Fail(error, "COB has no agents to import a remover into");
    CobDocument remover;
    if (!CobIO::LoadCob(path, remover, error))
        return false;
    if (remover.version != CobDocument::Version::C1)
        return Fail(error, "Selected file is not a C1 RCB / COB");
    if (remover.agents.empty() || remover.agents.front().installScripts.empty())
        return Fail(error, "Selected RCB has no install script to import");
    const CobItem script{CobItem::RemoveScript};
    if (!m_editor.Tabs().AskAndClose([&](const CobItem& tab) { return tab == script; }))
        return Fail(error, "Import cancelled");

    document.agents.front().removeScript = remover.agents.front().installScripts.front();
    m_editor.OnEdited();
    m_editor.Pages().Refresh();
    return true;
}
