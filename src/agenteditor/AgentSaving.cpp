// How an agent document comes from files and recovery copies, and gets back there.

#include "agenteditor/AgentEditorPanel.h"
#include "agenteditor/AgentPages.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "editor/ScriptText.h"
#include "formats/AgentEdit.h"
#include "formats/AgentIO.h"
#include "formats/AgentTables.h"
#include "formats/CeAgent.h"
#include "formats/Positions.h"
#include "toolkit/FileDialogs.h"
#include "ui/Documents.h"
#include "ui/MenuBuilder.h"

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

/// Lets "Open Recent" lead to a file under its new name.
void RenameRecentFile(const wxFrame& window, const wxString& former, const wxString& current)
{
    Preferences& preferences = Preferences::Current();
    if (std::erase(preferences.recentFiles, former) == 0)
        return;
    preferences.AddRecentFile(current);
    preferences.Save();
    if (wxMenuBar* bar = window.GetMenuBar())
        MenuBuilder::UpdateRecentFilesMenu(bar, preferences.recentFiles);
}

/// \name A recovery copy keeps unapplied source text in two more chunks: the games may refuse it, or it may undo what
/// has been done to the agents since.
/// @{
constexpr PrayFormat::ChunkType kSourceChunks = {'V', 'S', 'R', 'C'};

void AddSource(const UnappliedSource& source, AgentDocument& document)
{
    for (const std::string& text : {source.text, source.original})
        document.unknownChunks.push_back(
            {kSourceChunks, "PRAY Source", false, ChunkData::Bytes(text.begin(), text.end())});
}

std::optional<UnappliedSource> TakeSource(AgentDocument& document)
{
    const int last = static_cast<int>(document.unknownChunks.size()) - 1;
    const AgentUnknownChunk* text = ItemAt(document.unknownChunks, last - 1);
    const AgentUnknownChunk* original = ItemAt(document.unknownChunks, last);
    if (!text || text->type != kSourceChunks || original->type != kSourceChunks)
        return std::nullopt;
    UnappliedSource source{std::string(FileUtil::AsText(text->data)), std::string(FileUtil::AsText(original->data))};
    RemoveItems(document, {{AgentItem::UnknownChunk, 0, last - 1}, {AgentItem::UnknownChunk, 0, last}});
    return source;
}
/// @}

} // namespace

void AgentEditorPanel::KeepSource(std::optional<UnappliedSource> source)
{
    if (!source && !m_unappliedSource)
        return;
    m_unappliedSource = std::move(source);
    OnTextsChanged();
}

bool AgentEditorPanel::ReadFile(const wxString& path, AgentDocument& document, wxString& error) const
{
    return AgentIO::Load(path, document, error);
}

bool AgentEditorPanel::Recover(const AutoRecovery::RecoveryInfo& copy, wxString& error)
{
    if (!DocumentEditor::Recover(copy, error))
        return false;
    if (const std::optional<UnappliedSource> source = TakeSource(m_document)) {
        m_tree->Rebuild();
        m_pages->RecoverSource(*source);
        m_tree->SelectNothing();
        RefreshButtons();
    }
    return true;
}

bool AgentEditorPanel::WriteCopy(AgentDocument&& document, std::vector<std::uint8_t>& bytes) const
{
    if (m_unappliedSource)
        AddSource(*m_unappliedSource, document);
    wxString ignored;
    return AgentIO::SaveUnchecked(document, bytes, ignored);
}

bool AgentEditorPanel::SaveTo(wxString path, wxString& error)
{
    // The file gets what the user sees.
    if (!m_pages->ApplySource(error))
        return false;
    // The texts of the tabs are in the document once they are in the file, and no sooner.
    std::optional<AgentDocument> document = CopyWithOpenTexts(error);
    if (!document)
        return false;
    const GameVersion game = GameOfAgents(*document);
    const bool needsCE = RequiresCEAgent(*document, *GetCommands(m_frame, game), game);
    const wxString target = needsCE ? ForceCEAgentExtension(path) : path;
    error.clear();
    // A file may be opened while the question waits.
    if (!ConfirmReplaceForcedCEAgent(this, path, target) || IsInAnotherTab(m_frame, *this, target, error) ||
        !AgentIO::Save(target, *document, error))
        return false;
    m_frame.NoteFileSaved(target);
    const bool isFormerRemoved = target != path && path == m_path && RemoveFormerFile(path, target);
    if (isFormerRemoved)
        RenameRecentFile(*m_frame.GetFrame(), path, target);
    TakeSaved(target, std::move(*document));
    if (target != path)
        NotifyForcedCEAgent(this, path, target, isFormerRemoved);
    return true;
}

bool AgentEditorPanel::AskAndSave()
{
    // Nobody should choose a name for what can't be saved.
    wxString error;
    if (!m_pages->ApplySource(error)) {
        if (!error.empty())
            wxMessageBox(error, "Save Failed", wxOK | wxICON_ERROR, m_frame.GetFrame());
        return false;
    }
    const bool isSeaMonkeys = std::ranges::any_of(m_document.blocks, IsSeaMonkeysKind, &AgentBlock::kind);
    const wxFileName current(m_path);
    const wxString name = !m_path.empty() ? current.GetFullName()
                          : isSeaMonkeys  ? wxString("Untitled.seamonkeys")
                                          : wxString("Untitled.agent");
    const wxString path = AskForSaveFile(m_frame.GetFrame(), "Save Agent As", current.GetPath(), name,
                                         isSeaMonkeys ? kSeaMonkeysFilters : kFilters);
    return !path.empty() && SaveOrReport(path);
}

wxString AgentEditorPanel::MakeSaveQuestion() const
{
    return wxString::Format("Save changes to '%s' before closing?", GetCaption());
}
