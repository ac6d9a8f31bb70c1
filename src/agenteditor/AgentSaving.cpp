// How an agent document comes from files and recovery copies, and gets back there.

#include "agenteditor/AgentEditorPanel.h"
#include "agenteditor/AgentPages.h"
#include "core/FileUtil.h"
#include "formats/AgentIO.h"
#include "formats/AgentTables.h"
#include "formats/CeAgent.h"
#include "ui/Documents.h"
#include "ui/SaveFileDialog.h"

#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>

namespace {

constexpr char kFilters[] = "Agent (*.agent)|*.agent|Agents Bundle (*.agents)|*.agents|CE Agent (*.ceagent)|*.ceagent"
                            "|PRAY File (*.pray)|*.pray|Sea-Monkeys Agent (*.seamonkeys)|*.seamonkeys"
                            "|All Files (*.*)|*.*";
constexpr char kSeaMonkeysFilters[] = "Sea-Monkeys Agent (*.seamonkeys)|*.seamonkeys|Agent (*.agent)|*.agent"
                                      "|Agents Bundle (*.agents)|*.agents|PRAY File (*.pray)|*.pray"
                                      "|All Files (*.*)|*.*";

wxString NameOf(const wxString& path)
{
    return wxFileName(path).GetFullName();
}

/// Whether the agents may go under another name than the user has asked for.
bool ConfirmReplaceForcedCEAgent(wxWindow* parent, const wxString& requested, const wxString& actual)
{
    if (requested == actual || !wxFileExists(actual))
        return true;
    const wxString question = wxString::Format("This agent needs the .ceagent extension, so it will be saved as %s "
                                               "instead of %s.\n\n%s already exists. Do you want to replace it?",
                                               NameOf(actual), NameOf(requested), NameOf(actual));
    return wxMessageBox(question, "Replace CE Agent?", wxYES_NO | wxNO_DEFAULT | wxICON_WARNING, parent) == wxYES;
}

void NotifyForcedCEAgent(wxWindow* parent, const wxString& requested, const wxString& actual, bool isRequestedRemoved)
{
    wxString text = "Saved as " + NameOf(actual) +
                    ". This agent uses Community Edition features, which require the .ceagent extension.\n\n"
                    "Requested filename was " +
                    NameOf(requested) + ".";
    if (isRequestedRemoved)
        text += "\n\nThe original " + NameOf(requested) + " was removed.";
    wxMessageBox(text, "Saved as CE Agent", wxOK | wxICON_INFORMATION, parent);
}

/// Removes the file that a document had before it got another name. False when that is the same file, or stays.
bool RemoveFormerFile(const wxString& former, const wxString& current)
{
    std::error_code error;
    const std::filesystem::path path = FileUtil::ToNativePath(former);
    const bool isSame = std::filesystem::equivalent(path, FileUtil::ToNativePath(current), error);
    return !error && !isSame && std::filesystem::remove(path, error);
}

} // namespace

bool AgentEditorPanel::NeedsSaving() const
{
    return IsModified() || m_pages->HasUnappliedSource();
}

bool AgentEditorPanel::Save(SaveFailure& failure)
{
    // The file gets what the user sees.
    return m_pages->ApplySource() && DocumentEditor::Save(failure);
}

void AgentEditorPanel::SaveAs()
{
    if (m_pages->ApplySource())
        DocumentEditor::SaveAs();
}

std::optional<AutoRecovery::Content> AgentEditorPanel::GetRecoveryContent()
{
    wxString ignored;
    AgentIO::CompressFiles(m_document, ignored);
    return DocumentEditor::GetRecoveryContent();
}

bool AgentEditorPanel::ReadFile(const wxString& path, AgentDocument& document, wxString& error) const
{
    return AgentIO::Load(path, document, error);
}

bool AgentEditorPanel::WriteCopy(const AgentDocument& document, std::vector<std::uint8_t>& bytes) const
{
    wxString ignored;
    return AgentIO::SaveUnchecked(document, bytes, ignored);
}

bool AgentEditorPanel::SaveTo(wxString path, wxString& error)
{
    // The texts of the tabs are in the document once they are in the file, and no sooner.
    std::optional<AgentDocument> document = CopyWithOpenTexts(error);
    if (!document || !AgentIO::CompressFiles(*document, error))
        return false;
    const bool needsCE = RequiresCEAgent(*document, m_frame.GetSyntax(), m_frame.GetGameVersion());
    const wxString target = needsCE ? ForceCEAgentExtension(path) : path;
    if (!IsFree(target, error))
        return false;
    error.clear();
    if (!ConfirmReplaceForcedCEAgent(this, path, target) || !AgentIO::Save(target, *document, error))
        return false;
    m_frame.NoteFileSaved(target);
    const bool isFormerRemoved = target != path && path == m_path && RemoveFormerFile(path, target);
    TakeSaved(target, std::move(*document));
    if (target != path)
        NotifyForcedCEAgent(this, path, target, isFormerRemoved);
    return true;
}

bool AgentEditorPanel::AskAndSave()
{
    const bool isSeaMonkeys = std::ranges::any_of(m_document.blocks, IsSeaMonkeysKind, &AgentBlock::kind);
    const wxFileName current(m_path);
    const wxString name = !m_path.empty() ? current.GetFullName()
                          : isSeaMonkeys  ? wxString("Untitled.seamonkeys")
                                          : wxString("Untitled.agent");
    const wxString path = AskForSaveFile(m_frame.GetFrame(), "Save Agent As", current.GetPath(), name,
                                         isSeaMonkeys ? kSeaMonkeysFilters : kFilters);
    return !path.empty() && SaveOrReport(path);
}

bool AgentEditorPanel::PromptSaveIfModified()
{
    return m_pages->MayClose() && DocumentEditor::PromptSaveIfModified();
}

wxString AgentEditorPanel::MakeSaveQuestion() const
{
    return wxString::Format("Save changes to '%s' before closing?", GetCaption());
}
