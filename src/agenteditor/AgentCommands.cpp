#include "agenteditor/AgentCommands.h"

#include "agenteditor/AgentEditorPanel.h"
#include "agenteditor/AgentPages.h"
#include "agenteditor/AgentTree.h"
#include "agenteditor/OtherTagPage.h"
#include "core/GameText.h"
#include "formats/AgentEdit.h"
#include "formats/AgentTables.h"
#include "formats/Positions.h"
#include "toolkit/FileDialogs.h"

#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/textdlg.h>

namespace {

constexpr char kNewInstallScript[] = "scrp 2 21 1 1\n"
                                     "* Edit me. Replace the classifier (2 21 1 1) and add your install\n"
                                     "* logic here.\n"
                                     "endm\n";
constexpr char kNewRemoveScript[] = "enum 2 21 1\n"
                                    "    kill targ\n"
                                    "next\n";

/// The first language in which an agent doesn't describe itself yet.
std::optional<int> FindFreeLanguage(const AgentBlock& block)
{
    for (int language = 0; language < static_cast<int>(std::size(kDescriptionLanguages)); ++language) {
        if (std::ranges::find(block.descriptions, language, &AgentDescription::language) == block.descriptions.end())
            return language;
    }
    return std::nullopt;
}

template<typename List>
int LastOf(const List& list)
{
    return static_cast<int>(list.size()) - 1;
}

} // namespace

wxWindow* AgentCommands::GetDialogParent() const
{
    return m_editor.GetFrame().GetFrame();
}

bool AgentCommands::Ask(const wxString& question, const wxString& title) const
{
    return wxMessageBox(question, title, wxYES_NO | wxICON_QUESTION, GetDialogParent()) == wxYES;
}

void AgentCommands::Tell(const wxString& text, const wxString& title, long icon) const
{
    wxMessageBox(text, title, wxOK | icon, GetDialogParent());
}

AgentBlock* AgentCommands::FindBlock(int position)
{
    return ItemAt(m_editor.GetDocument().blocks, position);
}

void AgentCommands::Finish(const AgentItem& selection)
{
    m_editor.RebuildTree(selection);
    m_editor.OnEdited();
}

void AgentCommands::AddAgent(AgentBlockKind kind)
{
    std::vector<AgentBlock>& blocks = m_editor.GetDocument().blocks;
    blocks.push_back(NewAgentBlock(kind));
    const AgentItem agent{AgentItem::Agent, LastOf(blocks)};
    Finish(agent);
    m_editor.Tree().Unfold(agent);
}

void AgentCommands::DuplicateAgentAsOtherType(int block)
{
    // The copy has what the user sees in open tabs.
    wxString error;
    const std::optional<AgentDocument> current = m_editor.CopyWithOpenTexts(error);
    if (!current)
        return Tell(error, "Duplicate Agent", wxICON_INFORMATION);
    const std::optional<int> position = ::DuplicateAgentAsOtherType(m_editor.GetDocument(), block);
    if (!position)
        return;
    AgentBlock& copy = *FindBlock(*position);
    copy.installScripts = ItemAt(current->blocks, block)->installScripts;
    copy.removeScript = ItemAt(current->blocks, block)->removeScript;
    m_editor.Tabs().Follow([&](const AgentItem& item) {
        return std::optional(item.IsScript() ? AgentItem::ForScript(AfterInsertion(*position, item.GetScript()))
                                             : item);
    });
    const AgentItem agent{AgentItem::Agent, *position};
    Finish(agent);
    m_editor.Tree().Unfold(agent);
}

void AgentCommands::AddDescription(int position)
{
    AgentBlock* block = FindBlock(position);
    if (!block)
        return;
    const std::optional<int> language = FindFreeLanguage(*block);
    if (!language)
        return Tell("This agent already has descriptions for every supported language.", "Add Description",
                    wxICON_INFORMATION);
    block->descriptions.push_back({*language, {}});
    Finish({AgentItem::Description, position, LastOf(block->descriptions)});
}

void AgentCommands::AddDependency(int position)
{
    const wxString chosen = AskForFile(GetDialogParent(), "Pick a dependency file", "All Files (*.*)|*.*");
    if (chosen.empty())
        return;
    const wxFileName path(chosen);
    std::string name;
    wxString unmappable;
    if (!EncodeGameText(path.GetFullName(), name, &unmappable))
        return Tell(UnmappableGameTextMessage(unmappable), "Add Dependency", wxICON_INFORMATION);
    AgentBlock* block = FindBlock(position);
    if (!block)
        return;
    block->dependencies.push_back({name, GuessCategoryFromExtension(path.GetExt())});
    Finish({AgentItem::Dependency, position, LastOf(block->dependencies)});
}

void AgentCommands::AddInstallScript(int position)
{
    AgentBlock* block = FindBlock(position);
    if (!block)
        return;
    block->installScripts.emplace_back(kNewInstallScript);
    Finish({AgentItem::InstallScript, position, LastOf(block->installScripts)});
}

void AgentCommands::AddRemoveScript(int position)
{
    AgentBlock* block = FindBlock(position);
    if (!block || block->removeScript)
        return;
    block->removeScript = kNewRemoveScript;
    Finish({AgentItem::RemoveScript, position});
}

void AgentCommands::AddOtherTag(int position, bool isInteger)
{
    constexpr char kTitle[] = "Add Custom Tag";
    wxTextEntryDialog dialog(GetDialogParent(), isInteger ? "New integer tag name:" : "New string tag name:", kTitle);
    if (dialog.ShowModal() != wxID_OK || dialog.GetValue().empty())
        return;
    std::string name;
    wxString unmappable;
    if (!EncodeGameText(dialog.GetValue(), name, &unmappable))
        return Tell(UnmappableGameTextMessage(unmappable), kTitle, wxICON_INFORMATION);
    AgentBlock* block = FindBlock(position);
    if (!block)
        return;
    if (isInteger) {
        block->otherInts.emplace_back(name, 0);
        Finish({AgentItem::OtherIntTag, position, LastOf(block->otherInts)});
    } else {
        block->otherStrings.emplace_back(name, "");
        Finish({AgentItem::OtherStringTag, position, LastOf(block->otherStrings)});
    }
    if (auto* page = dynamic_cast<OtherTagPage*>(m_editor.Pages().GetCurrentPage()))
        page->FocusValue();
}

void AgentCommands::LinkFileToDependencies(int file)
{
    if (LinkFileChunkToDependencies(m_editor.GetDocument(), file))
        Finish({AgentItem::File, 0, file});
}
