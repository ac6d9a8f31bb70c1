#include "formats/AgentEdit.h"

#include <set>
#include <string_view>

namespace {

using Order = AgentBlockOrderEntry;

/// The names that no file of the document has any more once these files are gone.
std::set<std::string, std::less<>> NamesThatVanish(const AgentDocument& document, const Positions& files)
{
    std::set<std::string, std::less<>> names;
    for (int index : files)
        names.insert(document.files[static_cast<std::size_t>(index)].name);
    names.erase("");
    for (int index = 0; const AgentFileBlock& file : document.files)
        if (!files.Contains(index++))
            names.erase(file.name);
    return names;
}

void AddDependenciesOnRemovedFiles(const AgentDocument& document, AgentItems& items)
{
    const auto names = NamesThatVanish(document, items.files);
    if (names.empty())
        return;
    for (int block = 0; block < static_cast<int>(document.blocks.size()); ++block) {
        const auto& dependencies = document.blocks[static_cast<std::size_t>(block)].dependencies;
        for (int index = 0; const AgentDependency& dependency : dependencies) {
            if (names.contains(dependency.file))
                items.inBlocks[block].dependencies.Insert(index);
            ++index;
        }
    }
}

void RemoveFromBlock(AgentBlock& block, const AgentItems::OfBlock& items)
{
    if (items.Empty())
        return;
    items.descriptions.RemoveFrom(block.descriptions);
    items.dependencies.RemoveFrom(block.dependencies);
    items.installScripts.RemoveFrom(block.installScripts);
    items.otherInts.RemoveFrom(block.otherInts);
    items.otherStrings.RemoveFrom(block.otherStrings);
    if (items.removeScript)
        block.removeScript.reset();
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

bool AgentItems::OfBlock::Empty() const
{
    return descriptions.Empty() && dependencies.Empty() && installScripts.Empty() && otherInts.Empty() &&
           otherStrings.Empty() && !removeScript;
}

void AgentItems::Restrict(const AgentDocument& document)
{
    blocks.Restrict(document.blocks.size());
    files.Restrict(document.files.size());
    unknownChunks.Restrict(document.unknownChunks.size());
    std::erase_if(inBlocks, [&](const auto& entry) {
        const int index = entry.first;
        return !ItemAt(document.blocks, index) || blocks.Contains(index);
    });
    for (auto& [index, items] : inBlocks) {
        const AgentBlock& block = document.blocks[static_cast<std::size_t>(index)];
        items.descriptions.Restrict(block.descriptions.size());
        items.dependencies.Restrict(block.dependencies.size());
        items.installScripts.Restrict(block.installScripts.size());
        items.otherInts.Restrict(block.otherInts.size());
        items.otherStrings.Restrict(block.otherStrings.size());
        items.removeScript = items.removeScript && block.removeScript;
    }
}

std::optional<AgentScriptId> AgentItems::AfterRemoval(const AgentScriptId& script) const
{
    const std::optional<int> block = blocks.AfterRemoval(script.block);
    if (!block)
        return std::nullopt;
    AgentScriptId moved = script;
    moved.block = *block;
    const auto found = inBlocks.find(script.block);
    if (found == inBlocks.end())
        return moved;
    if (script.kind == AgentScriptId::Remove)
        return found->second.removeScript ? std::nullopt : std::optional(moved);
    const std::optional<int> index = found->second.installScripts.AfterRemoval(script.index - 1);
    if (!index)
        return std::nullopt;
    moved.index = *index + 1;
    return moved;
}

void RemoveItems(AgentDocument& document, AgentItems items)
{
    items.Restrict(document);
    AddDependenciesOnRemovedFiles(document, items);
    for (const auto& [block, ofBlock] : items.inBlocks)
        RemoveFromBlock(document.blocks[static_cast<std::size_t>(block)], ofBlock);

    items.files.RemoveFrom(document.files);
    items.files.RemoveFromOrder(document.order, Order::File);
    items.unknownChunks.RemoveFrom(document.unknownChunks);
    items.unknownChunks.RemoveFromOrder(document.order, Order::Other);
    items.blocks.RemoveFrom(document.blocks);
    items.blocks.RemoveFromOrder(document.order, Order::Agent);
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
