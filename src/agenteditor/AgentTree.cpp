#include "agenteditor/AgentTree.h"

#include "formats/AgentLabels.h"
#include "formats/Positions.h"

#include <wx/wupdlock.h>

#include <functional>

namespace {

struct ItemData : wxTreeItemData
{
    explicit ItemData(const AgentItem& treeItem) : item(treeItem) {}

    const AgentItem item;
};

/// The length of the list that items of this kind stand in; 1 for what a document or an agent has just once.
std::size_t CountItems(const AgentDocument& document, AgentItem::Kind kind, int position)
{
    if (kind == AgentItem::File)
        return document.files.size();
    if (kind == AgentItem::UnknownChunk)
        return document.unknownChunks.size();
    if (kind == AgentItem::Root || kind == AgentItem::FilesGroup || kind == AgentItem::UnknownChunksGroup)
        return 1;
    const AgentBlock* block = ItemAt(document.blocks, position);
    if (!block)
        return 0;
    switch (kind) {
    case AgentItem::Description:
        return block->descriptions.size();
    case AgentItem::Dependency:
        return block->dependencies.size();
    case AgentItem::InstallScript:
        return block->installScripts.size();
    case AgentItem::RemoveScript:
        return block->removeScript ? 1 : 0;
    case AgentItem::OtherIntTag:
        return block->otherInts.size();
    case AgentItem::OtherStringTag:
        return block->otherStrings.size();
    default:
        return 1;
    }
}

wxString MakeLabel(const AgentDocument& document, const AgentItem& item)
{
    if (!HasItem(document, item))
        return {};
    const auto index = static_cast<std::size_t>(item.index);
    const AgentBlock* block = ItemAt(document.blocks, item.block);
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
        return MakeScriptDisplayLabel(document, item.GetScript());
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
        return MakeFileLabel(document.files[index]);
    case AgentItem::UnknownChunksGroup:
        return "Other Chunks (preserved)";
    case AgentItem::UnknownChunk:
        return MakeUnknownChunkLabel(document.unknownChunks[index]);
    }
    return {};
}

/// Calls a function with every item below another one, parents first, until it returns true. Returns that item.
wxTreeItemId FindBelow(const wxTreeCtrl& tree, const wxTreeItemId& parent,
                       const std::function<bool(const wxTreeItemId& item)>& isWanted)
{
    wxTreeItemIdValue cookie;
    for (wxTreeItemId item = tree.GetFirstChild(parent, cookie); item.IsOk(); item = tree.GetNextSibling(item)) {
        if (isWanted(item))
            return item;
        if (const wxTreeItemId found = FindBelow(tree, item, isWanted); found.IsOk())
            return found;
    }
    return {};
}

} // namespace

bool HasItem(const AgentDocument& document, const AgentItem& item)
{
    return item.index >= 0 && static_cast<std::size_t>(item.index) < CountItems(document, item.kind, item.block);
}

AgentTree::AgentTree(wxWindow* parent, const AgentDocument& document)
    : wxTreeCtrl(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize,
                 wxTR_HAS_BUTTONS | wxTR_LINES_AT_ROOT | wxTR_HIDE_ROOT | wxTR_MULTIPLE),
      m_document(document),
      m_keeper(*this, [this](const wxTreeItemId& item) { return std::to_string(GetItem(item)->kind); })
{
    // Where nothing is selected, the tree ignores the keyboard.
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        wxTreeItemIdValue cookie;
        const wxTreeItemId first = GetFirstChild(GetRootItem(), cookie);
        if (event.GetKeyCode() == WXK_DOWN && !GetFocusedItem().IsOk() && first.IsOk())
            SelectItem(first);
        else
            event.Skip();
    });
    // Typing finds items. The toolkit would add them to the selection.
    Bind(wxEVT_CHAR, [this](wxKeyEvent& event) {
        event.Skip(event.HasModifiers() || !wxIsalnum(event.GetUnicodeKey()));
        if (event.GetSkipped())
            return;
        wxArrayTreeItemIds selected;
        const std::size_t before = GetSelections(selected);
        OnChar(event);
        event.Skip(false);
        if (const wxTreeItemId found = GetFocusedItem(); GetSelections(selected) > before && before > 0) {
            UnselectAll();
            SelectItem(found);
        }
    });
}

void AgentTree::Rebuild()
{
    m_keeper.Rebuild(m_keeper.GetView(), [this](const wxTreeItemId& root) { Fill(root); });
}

void AgentTree::ShowNewDocument()
{
    m_keeper.Rebuild({}, [this](const wxTreeItemId& root) { Fill(root); });
}

void AgentTree::RefreshLabels()
{
    const wxWindowUpdateLocker lock(this);
    FindBelow(*this, GetRootItem(), [this](const wxTreeItemId& item) {
        const wxString label = MakeLabel(m_document, *GetItem(item));
        if (label != GetItemText(item))
            SetItemText(item, label);
        return false;
    });
}

std::optional<AgentItem> AgentTree::GetItem(const wxTreeItemId& item) const
{
    const auto* data = item.IsOk() ? static_cast<const ItemData*>(GetItemData(item)) : nullptr;
    return data ? std::optional(data->item) : std::nullopt;
}

std::vector<AgentItem> AgentTree::GetSelectedItems() const
{
    wxArrayTreeItemIds selections;
    GetSelections(selections);
    std::vector<AgentItem> items;
    for (const wxTreeItemId selection : selections) {
        if (const std::optional<AgentItem> item = GetItem(selection))
            items.push_back(*item);
    }
    return items;
}

std::optional<AgentItem> AgentTree::GetCurrentItem() const
{
    if (const wxTreeItemId focused = GetFocusedItem(); focused.IsOk() && IsSelected(focused))
        return GetItem(focused);
    const std::vector<AgentItem> selected = GetSelectedItems();
    return selected.empty() ? std::nullopt : std::optional(selected.front());
}

void AgentTree::Select(const AgentItem& item)
{
    const wxTreeItemId found = Find(item);
    if (!found.IsOk())
        return;
    const wxEventBlocker silence(this, wxEVT_TREE_SEL_CHANGED);
    UnselectAll();
    SelectItem(found);
    EnsureVisible(found);
}

void AgentTree::SelectNothing()
{
    UnselectAll();
}

void AgentTree::Unfold(const AgentItem& item)
{
    if (const wxTreeItemId found = Find(item); found.IsOk())
        Expand(found);
}

wxTreeItemId AgentTree::Find(const AgentItem& item) const
{
    return FindBelow(*this, GetRootItem(), [&](const wxTreeItemId& candidate) { return GetItem(candidate) == item; });
}

wxTreeItemId AgentTree::Append(const wxTreeItemId& parent, const AgentItem& item)
{
    return AppendItem(parent, MakeLabel(m_document, item), -1, -1, new ItemData(item));
}

void AgentTree::AppendAll(const wxTreeItemId& parent, AgentItem::Kind kind, int block, std::size_t count)
{
    for (int index = 0; index < static_cast<int>(count); ++index)
        Append(parent, {kind, block, index});
}

void AgentTree::Fill(const wxTreeItemId& root)
{
    for (int block = 0; block < static_cast<int>(m_document.blocks.size()); ++block)
        FillAgent(root, block);
    wxTreeItemIdValue cookie;
    if (const wxTreeItemId first = GetFirstChild(root, cookie); first.IsOk())
        Expand(first);

    const wxTreeItemId files = Append(root, {AgentItem::FilesGroup});
    AppendAll(files, AgentItem::File, 0, m_document.files.size());
    Expand(files);
    if (!m_document.unknownChunks.empty())
        AppendAll(Append(root, {AgentItem::UnknownChunksGroup}), AgentItem::UnknownChunk, 0,
                  m_document.unknownChunks.size());
}

void AgentTree::FillAgent(const wxTreeItemId& root, int position)
{
    const AgentBlock& block = m_document.blocks[static_cast<std::size_t>(position)];
    const bool isEggs = block.kind == AgentBlockKind::Eggs;
    const wxTreeItemId agent = Append(root, {AgentItem::Agent, position});
    const auto appendGroup = [&](AgentItem::Kind group, AgentItem::Kind kind, std::size_t count) {
        const wxTreeItemId parent = Append(agent, {group, position});
        AppendAll(parent, kind, position, count);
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
    AppendAll(tags, AgentItem::OtherStringTag, position, block.otherStrings.size());
}
