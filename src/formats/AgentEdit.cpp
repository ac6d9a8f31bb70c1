#include "formats/AgentEdit.h"

#include "formats/Positions.h"

#include <ranges>
#include <string_view>

namespace {

using Order = AgentBlockOrderEntry;

/// The names that no file of the document has any more once these items are gone.
std::set<std::string, std::less<>> NamesThatVanish(const AgentDocument& document, const AgentItems& removed)
{
    std::set<std::string, std::less<>> vanishing;
    std::set<std::string, std::less<>> staying = {""};
    for (AgentItem item{AgentItem::File}; const AgentFileBlock& file : document.files) {
        (removed.contains(item) ? vanishing : staying).insert(file.name);
        ++item.index;
    }
    std::erase_if(vanishing, [&](const std::string& name) { return staying.contains(name); });
    return vanishing;
}

void AddDependenciesOnRemovedFiles(const AgentDocument& document, AgentItems& items)
{
    const auto names = NamesThatVanish(document, items);
    if (names.empty())
        return;
    for (AgentItem item{AgentItem::Dependency}; const AgentBlock& block : document.blocks) {
        item.index = 0;
        for (const AgentDependency& dependency : block.dependencies) {
            if (names.contains(dependency.file))
                items.insert(item);
            ++item.index;
        }
        ++item.block;
    }
}

bool GoesWithAgent(const AgentItems& removed, const AgentItem& item)
{
    return item.IsInAgent() && removed.contains({AgentItem::Agent, item.block});
}

/// A name for a copy that no other block of its kind has, and that fits into a file.
std::string NameOfCopy(const AgentDocument& document, const AgentBlock& original, AgentBlockKind kind)
{
    std::set<std::string_view> taken;
    for (const AgentBlock& block : document.blocks)
        if (block.kind == kind)
            taken.insert(block.name);

    const std::string base = original.name.empty() ? "Agent" : original.name;
    const std::string ending = kind == AgentBlockKind::Dsag ? " (DS)" : " (C3)";
    std::string suffix = ending;
    for (int number = 2;; ++number) {
        std::string name = base.substr(0, PrayFormat::kMaxNameLength - suffix.size()) + suffix;
        if (!taken.contains(name))
            return name;
        suffix = ending + ' ' + std::to_string(number);
    }
}

/// Puts an entry for a new block right after the one of the block before it.
void InsertIntoOrder(std::vector<Order>& order, int newBlock)
{
    for (Order& entry : order)
        if (entry.kind == Order::Agent && entry.index >= newBlock)
            ++entry.index;
    const auto before = std::ranges::find(order, Order{Order::Agent, newBlock - 1});
    if (before != order.end()) {
        order.insert(before + 1, {Order::Agent, newBlock});
        return;
    }
    // Blocks without an entry are saved last. So that the new one doesn't overtake them, they get theirs first.
    std::set<int> ordered;
    for (const Order& entry : order)
        if (entry.kind == Order::Agent)
            ordered.insert(entry.index);
    for (int block = 0; block <= newBlock; ++block)
        if (!ordered.contains(block))
            order.push_back({Order::Agent, block});
}

} // namespace

AgentBlock NewAgentBlock(AgentBlockKind kind)
{
    AgentBlock block;
    block.kind = kind;
    if (kind == AgentBlockKind::Eggs) {
        block.name = "New Eggs";
        block.eggs.animationString = "0";
    } else {
        block.name = "New Agent";
        block.animationString = "0";
        block.descriptions.emplace_back();
    }
    return block;
}

void Restrict(AgentItems& items, const AgentDocument& document)
{
    std::erase_if(items, [&](const AgentItem& item) {
        return !HasItem(document, item) || !IsRemovable(item.kind) || GoesWithAgent(items, item);
    });
}

std::optional<AgentItem> AfterRemoval(const AgentItems& removed, AgentItem item)
{
    if (removed.contains(item) || GoesWithAgent(removed, item))
        return std::nullopt;
    const auto countBefore = [&](AgentItem first) {
        const auto end = removed.lower_bound(first);
        first.Position() = 0;
        return static_cast<int>(std::distance(removed.lower_bound(first), end));
    };
    const int agentsBefore = item.IsInAgent() ? countBefore({AgentItem::Agent, item.block}) : 0;
    item.Position() -= countBefore(item);
    item.block -= agentsBefore;
    return item;
}

void RemoveItems(AgentDocument& document, AgentItems items)
{
    Restrict(items, document);
    AddDependenciesOnRemovedFiles(document, items);
    // The last ones go first, and agents after what they hold, so that all are still where their names say.
    for (const AgentItem& item : std::views::reverse(items))
        EraseItem(document, item);
}

std::optional<int> DuplicateAgentAsOtherType(AgentDocument& document, int block)
{
    const AgentBlock* original = ItemAt(document.blocks, block);
    if (!original || (original->kind != AgentBlockKind::Agnt && original->kind != AgentBlockKind::Dsag))
        return std::nullopt;
    AgentBlock copy = *original;
    copy.kind = copy.kind == AgentBlockKind::Agnt ? AgentBlockKind::Dsag : AgentBlockKind::Agnt;
    copy.name = NameOfCopy(document, copy, copy.kind);

    const int position = block + 1;
    InsertIntoOrder(document.order, position);
    document.blocks.insert(document.blocks.begin() + position, std::move(copy));
    return position;
}

AgentScriptId AfterInsertion(int insertedBlock, AgentScriptId script)
{
    if (script.block >= insertedBlock)
        ++script.block;
    return script;
}
