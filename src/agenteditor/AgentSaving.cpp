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

bool AgentEditorPanel::Load(const wxString& path, wxString& error)
{
    // The file is the document's place also when only a recovery copy can be had.
    m_path = path;
    AgentDocument document;
    if (!AgentIO::Load(path, document, error)) {
        error = wxString::Format("Failed to open agent '%s': %s", path, error);
        return false;
    }
    ShowDocument(std::move(document));
    ChooseGame();
    return true;
}

bool AgentEditorPanel::Recover(const AutoRecovery::RecoveryInfo& copy, wxString& error)
{
    std::vector<std::uint8_t> bytes;
    AgentDocument document;
    if (!FileUtil::ReadFile(copy.GetDataPath(), bytes, error) || !AgentIO::LoadFromBuffer(bytes, document, error))
        return false;
    document.modified = true;
    ShowDocument(std::move(document));
    ChooseGame();
    m_autosave.Adopt(copy.basePath);
    return true;
}

bool AgentEditorPanel::Reload(wxString& error)
{
    if (m_path.empty()) {
        error = "Cannot reload: agent has not been saved to disk.";
        return false;
    }
    // Said first, so that a change that comes while it is read is noticed.
    m_frame.NoteFileSaved(m_path);
    AgentDocument document;
    if (!AgentIO::Load(m_path, document, error)) {
        m_frame.NoteFileUnread(m_path);
        return false;
    }
    ShowDocument(std::move(document));
    m_autosave.OnSaved();
    return true;
}

bool AgentEditorPanel::IsModified() const
{
    return m_document.modified || m_tabs.HasChanges();
}

bool AgentEditorPanel::NeedsSaving() const
{
    return IsModified() || m_pages->HasUnappliedSource();
}

void AgentEditorPanel::SetModified(bool modified)
{
    m_document.modified = modified;
    if (modified) {
        m_autosave.OnChanged();
    } else {
        m_tabs.OnSaved();
        m_autosave.OnSaved();
    }
    m_frame.OnDocumentChanged(*this);
}

std::optional<AutoRecovery::Content> AgentEditorPanel::GetRecoveryContent()
{
    wxString ignored;
    AgentIO::CompressFiles(m_document, ignored);
    AgentDocument withTexts = m_document;
    PutOpenTextsInto(withTexts, ignored); // A tab keeps by itself what the games can't store.
    std::vector<std::uint8_t> bytes;
    if (!AgentIO::SaveUnchecked(withTexts, bytes, ignored))
        return std::nullopt;
    return AutoRecovery::Content{.bytes = std::string(FileUtil::AsText(bytes)),
                                 .documentPath = m_path,
                                 .displayName = GetCaption(),
                                 .kind = "Agent",
                                 .prefix = "agent_",
                                 .number = m_number};
}

bool AgentEditorPanel::Save(SaveFailure& failure)
{
    return SaveTo(m_path, failure.text);
}

void AgentEditorPanel::SaveAs()
{
    AskAndSave();
}

bool AgentEditorPanel::SaveTo(wxString path, wxString& error)
{
    // The texts of the tabs are in the document once they are in the file, and no sooner.
    std::optional<AgentDocument> document = CopyWithOpenTexts(error);
    if (!document || !AgentIO::CompressFiles(*document, error))
        return false;
    const bool needsCE = RequiresCEAgent(*document, m_frame.GetSyntax(), m_frame.GetGameVersion());
    const wxString target = needsCE ? ForceCEAgentExtension(path) : path;
    if (const DocumentPanel* other = FindDocument(m_frame, target); other && other != this) {
        error = "The file is open in another tab."; // They would overwrite each other's work.
        return false;
    }
    error.clear();
    if (!ConfirmReplaceForcedCEAgent(this, path, target) || !AgentIO::Save(target, *document, error))
        return false;
    m_frame.NoteFileSaved(target);
    const bool isFormerRemoved = target != path && path == m_path && RemoveFormerFile(path, target);
    m_path = target;
    m_document = std::move(*document);
    SetModified(false);
    RefreshLabels();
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

bool AgentEditorPanel::SaveOrReport(const wxString& path)
{
    wxString error;
    if (SaveTo(path, error))
        return true;
    if (!error.empty())
        wxMessageBox(error, "Save Failed", wxOK | wxICON_ERROR, m_frame.GetFrame());
    return false;
}

bool AgentEditorPanel::PromptSaveIfModified()
{
    if (!m_pages->MayClose())
        return false;
    if (!IsModified())
        return true;
    const int answer = wxMessageBox(wxString::Format("Save changes to '%s' before closing?", GetCaption()),
                                    "Unsaved Changes", wxYES_NO | wxCANCEL | wxICON_QUESTION, m_frame.GetFrame());
    m_autosave.SetDeclined(answer == wxNO);
    m_tabs.SetDeclined(answer == wxNO);
    if (answer != wxYES)
        return answer == wxNO;
    return m_path.empty() ? AskAndSave() : m_frame.ConfirmOverwrite(m_path) && SaveOrReport(m_path);
}
