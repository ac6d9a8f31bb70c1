#include "agenteditor/AgentTree.h"

#include "formats/AgentLabels.h"
#include "formats/Positions.h"

namespace {

/// The length of the list that items of this kind stand in; 1 for what a document or an agent has just once.
std::size_t CountItems(const AgentDocument& document, AgentItem::Kind kind, int position)
{
    const AgentBlock* block = ItemAt(document.blocks, position);
    switch (kind) {
    case AgentItem::Root:
    case AgentItem::FilesGroup:
    case AgentItem::UnknownChunksGroup:
        return 1;
    case AgentItem::File:
        return document.files.size();
    case AgentItem::UnknownChunk:
        return document.unknownChunks.size();
    case AgentItem::Agent:
    case AgentItem::AgentProperties:
    case AgentItem::DescriptionsGroup:
    case AgentItem::DependenciesGroup:
    case AgentItem::ScriptsGroup:
    case AgentItem::OtherTagsGroup:
        return block ? 1 : 0;
    case AgentItem::Description:
        return block ? block->descriptions.size() : 0;
    case AgentItem::Dependency:
        return block ? block->dependencies.size() : 0;
    case AgentItem::InstallScript:
        return block ? block->installScripts.size() : 0;
    case AgentItem::RemoveScript:
        return block && block->removeScript ? 1 : 0;
    case AgentItem::OtherIntTag:
        return block ? block->otherInts.size() : 0;
    case AgentItem::OtherStringTag:
        return block ? block->otherStrings.size() : 0;
    }
    return 0;
}

} // namespace

bool HasItem(const AgentDocument& document, const AgentItem& item)
{
    return item.index >= 0 && static_cast<std::size_t>(item.index) < CountItems(document, item.kind, item.block);
}

wxString AgentTree::MakeLabel(const AgentItem& item) const
{
    if (!HasItem(m_document, item))
        return {};
    const auto index = static_cast<std::size_t>(item.index);
    const AgentBlock* block = ItemAt(m_document.blocks, item.block);
    switch (item.kind) {
    case AgentItem::Root:
        return "Agent";
    case AgentItem::Agent:
        return MakeAgentLabel(*block);
    case AgentItem::AgentProperties:
        return "Properties";
    case AgentItem::DescriptionsGroup:
        return "Descriptions";
    case AgentItem::Description:
        return MakeDescriptionLabel(block->descriptions[index]);
    case AgentItem::DependenciesGroup:
        return "Dependencies";
    case AgentItem::Dependency:
        return MakeDependencyLabel(block->dependencies[index]);
    case AgentItem::ScriptsGroup:
        return "Scripts";
    case AgentItem::InstallScript:
        return MakeScriptDisplayLabel(m_document, item.GetScript());
    case AgentItem::RemoveScript:
        return "Remove Script";
    case AgentItem::OtherTagsGroup:
        return "Other Tags";
    case AgentItem::OtherIntTag:
        return MakeOtherTagIntLabel(block->otherInts[index]);
    case AgentItem::OtherStringTag:
        return MakeOtherTagStrLabel(block->otherStrings[index]);
    case AgentItem::FilesGroup:
        return "Files";
    case AgentItem::File:
        return MakeFileLabel(m_document.files[index]);
    case AgentItem::UnknownChunksGroup:
        return "Other Chunks (preserved)";
    case AgentItem::UnknownChunk:
        return MakeUnknownChunkLabel(m_document.unknownChunks[index]);
    }
    return {};
}

void AgentTree::Fill(const wxTreeItemId& root)
{
    for (int block = 0; block < static_cast<int>(m_document.blocks.size()); ++block)
        FillAgent(root, block);
    wxTreeItemIdValue cookie;
    if (const wxTreeItemId first = GetFirstChild(root, cookie); first.IsOk())
        Expand(first);

    const wxTreeItemId files = Append(root, {AgentItem::FilesGroup});
    AppendAll(files, {AgentItem::File}, m_document.files.size());
    Expand(files);
    if (!m_document.unknownChunks.empty())
        AppendAll(Append(root, {AgentItem::UnknownChunksGroup}), {AgentItem::UnknownChunk},
                  m_document.unknownChunks.size());
}

void AgentTree::FillAgent(const wxTreeItemId& root, int position)
{
    const AgentBlock& block = m_document.blocks[static_cast<std::size_t>(position)];
    const bool isEggs = block.kind == AgentBlockKind::Eggs;
    const wxTreeItemId agent = Append(root, {AgentItem::Agent, position});
    const auto appendGroup = [&](AgentItem::Kind group, AgentItem::Kind kind, std::size_t count) {
        const wxTreeItemId parent = Append(agent, {group, position});
        AppendAll(parent, {kind, position}, count);
        return parent;
    };
    Append(agent, {AgentItem::AgentProperties, position});
    if (!isEggs)
        appendGroup(AgentItem::DescriptionsGroup, AgentItem::Description, block.descriptions.size());
    appendGroup(AgentItem::DependenciesGroup, AgentItem::Dependency, block.dependencies.size());
    if (!isEggs)
        appendGroup(AgentItem::ScriptsGroup, AgentItem::InstallScript, block.installScripts.size());
    if (block.removeScript)
        Append(agent, {AgentItem::RemoveScript, position});
    const wxTreeItemId tags = appendGroup(AgentItem::OtherTagsGroup, AgentItem::OtherIntTag, block.otherInts.size());
    AppendAll(tags, {AgentItem::OtherStringTag, position}, block.otherStrings.size());
}
