#include "formats/AgentItem.h"

#include "formats/AgentLabels.h"
#include "formats/Positions.h"

#include <algorithm>

namespace {

using Item = AgentItem;

/// How the items of one kind are found in a document and dealt with.
struct ItemAccess
{
    const char* name; ///< of what is there only once, in the document or an agent; null for the items of a list
    bool (*isThere)(const AgentDocument&, const Item&);
    wxString (*makeLabel)(const AgentDocument&, const Item&) = nullptr; ///< for the items of a list
    void (*erase)(AgentDocument&, const Item&) = nullptr;               ///< null for what can't be removed
};

/// \name The list of a document, or of one of its agents, that an item stands in; null when there is no such agent
/// @{
template<typename Document, typename List>
auto FindList(Document& document, const Item&, List AgentDocument::*list)
{
    return &(document.*list);
}

template<typename Document, typename List>
auto FindList(Document& document, const Item& item, List AgentBlock::*list)
{
    auto* block = ItemAt(document.blocks, item.block);
    return block ? &(block->*list) : nullptr;
}
/// @}

template<auto List>
bool IsInList(const AgentDocument& document, const Item& item)
{
    const auto* list = FindList(document, item, List);
    return list && ItemAt(*list, item.Position());
}

template<auto List, auto MakeLabel>
wxString MakeLabelInList(const AgentDocument& document, const Item& item)
{
    return MakeLabel(*ItemAt(*FindList(document, item, List), item.Position()));
}

template<auto List>
void EraseFromList(AgentDocument& document, const Item& item)
{
    RemoveAt(*FindList(document, item, List), item.Position());
}

/// The items of a list, each with the label that a function makes of it.
template<auto List, auto MakeLabel>
constexpr ItemAccess kItemsOf = {nullptr, IsInList<List>, MakeLabelInList<List, MakeLabel>, EraseFromList<List>};

/// Install scripts are called after their agent.
wxString MakeInstallScriptLabel(const AgentDocument& document, const Item& item)
{
    return MakeScriptDisplayLabel(document, item.GetScript());
}

constexpr ItemAccess kInstallScripts = {nullptr, IsInList<&AgentBlock::installScripts>, MakeInstallScriptLabel,
                                        EraseFromList<&AgentBlock::installScripts>};

bool HasRemoveScript(const AgentDocument& document, const Item& item)
{
    return document.GetScript(item.GetScript());
}

void EraseRemoveScript(AgentDocument& document, const Item& item)
{
    ItemAt(document.blocks, item.block)->removeScript.reset();
}

constexpr ItemAccess kRemoveScript = {"Remove Script", HasRemoveScript, nullptr, EraseRemoveScript};

bool HasAgent(const AgentDocument& document, const Item& item)
{
    return ItemAt(document.blocks, item.block);
}

/// Eggs have neither descriptions nor scripts that anybody could add.
bool HasAgentButNoEggs(const AgentDocument& document, const Item& item)
{
    const AgentBlock* block = ItemAt(document.blocks, item.block);
    return block && block->kind != AgentBlockKind::Eggs;
}

bool HasUnknownChunks(const AgentDocument& document, const Item&)
{
    return !document.unknownChunks.empty();
}

bool IsAlwaysThere(const AgentDocument&, const Item&)
{
    return true;
}

struct ItemKind
{
    Item::Kind kind;
    Item::Kind parent; ///< what items of this kind stand below in the tree
    ItemAccess access;
};

/// All that a document can have, in the order of the tree.
constexpr ItemKind kItemKinds[] = {
    {Item::Root, Item::Root, {"Agent", IsAlwaysThere}},
    {Item::Agent, Item::Root, kItemsOf<&AgentDocument::blocks, MakeAgentLabel>},
    {Item::AgentProperties, Item::Agent, {"Properties", HasAgent}},
    {Item::DescriptionsGroup, Item::Agent, {"Descriptions", HasAgentButNoEggs}},
    {Item::Description, Item::DescriptionsGroup, kItemsOf<&AgentBlock::descriptions, MakeDescriptionLabel>},
    {Item::DependenciesGroup, Item::Agent, {"Dependencies", HasAgent}},
    {Item::Dependency, Item::DependenciesGroup, kItemsOf<&AgentBlock::dependencies, MakeDependencyLabel>},
    {Item::ScriptsGroup, Item::Agent, {"Scripts", HasAgentButNoEggs}},
    {Item::InstallScript, Item::ScriptsGroup, kInstallScripts},
    {Item::RemoveScript, Item::Agent, kRemoveScript},
    {Item::OtherTagsGroup, Item::Agent, {"Other Tags", HasAgent}},
    {Item::OtherIntTag, Item::OtherTagsGroup, kItemsOf<&AgentBlock::otherInts, MakeOtherTagIntLabel>},
    {Item::OtherStringTag, Item::OtherTagsGroup, kItemsOf<&AgentBlock::otherStrings, MakeOtherTagStrLabel>},
    {Item::FilesGroup, Item::Root, {"Files", IsAlwaysThere}},
    {Item::File, Item::FilesGroup, kItemsOf<&AgentDocument::files, MakeFileLabel>},
    {Item::UnknownChunksGroup, Item::Root, {"Other Chunks (preserved)", HasUnknownChunks}},
    {Item::UnknownChunk, Item::UnknownChunksGroup, kItemsOf<&AgentDocument::unknownChunks, MakeUnknownChunkLabel>},
};

/// What the document's order names.
constexpr std::pair<Item::Kind, AgentBlockOrderEntry::Kind> kChunks[] = {
    {Item::Agent, AgentBlockOrderEntry::Agent},
    {Item::File, AgentBlockOrderEntry::File},
    {Item::UnknownChunk, AgentBlockOrderEntry::Other},
};

const ItemKind& Find(Item::Kind kind)
{
    return *std::ranges::find(kItemKinds, kind, &ItemKind::kind);
}

} // namespace

bool HasItem(const AgentDocument& document, const AgentItem& item)
{
    const ItemAccess& access = Find(item.kind).access;
    return (!access.name || item.index == 0) && access.isThere(document, item);
}

wxString MakeItemLabel(const AgentDocument& document, const AgentItem& item)
{
    const ItemAccess& access = Find(item.kind).access;
    return access.name ? wxString(access.name) : access.makeLabel(document, item);
}

std::vector<AgentItem> GetItemsBelow(const AgentDocument& document, const AgentItem& item)
{
    std::vector<AgentItem> items;
    for (const ItemKind& kind : kItemKinds) {
        if (kind.parent != item.kind || kind.kind == item.kind)
            continue;
        for (AgentItem below{kind.kind, item.block}; HasItem(document, below); ++below.Position())
            items.push_back(below);
    }
    return items;
}

AgentItem::Kind GetParentKind(AgentItem::Kind kind)
{
    return Find(kind).parent;
}

bool IsRemovable(AgentItem::Kind kind)
{
    return Find(kind).access.erase;
}

void EraseItem(AgentDocument& document, const AgentItem& item)
{
    Find(item.kind).access.erase(document, item);
    for (const auto& [kind, inOrder] : kChunks)
        if (kind == item.kind)
            RemoveFromOrder(document.order, inOrder, item.Position());
}
