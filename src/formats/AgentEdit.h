#pragma once

#include "formats/AgentItem.h"

#include <optional>
#include <set>

/// Functions that change which items an agent document has, and say where the others then stand. Open editors follow
/// their scripts and files with these.

/// A block as the user gets it when adding an agent of this kind.
AgentBlock NewAgentBlock(AgentBlockKind kind);

/// Items that are to be removed together, all named by their positions before the removal.
using AgentItems = std::set<AgentItem>;

/// Drops what the document doesn't have or can't lose, and the contents of agents that are removed themselves.
void Restrict(AgentItems& items, const AgentDocument& document);

/// Where an item stands after the removal; nothing when it is removed.
std::optional<AgentItem> AfterRemoval(const AgentItems& removed, AgentItem item);

/// Removes the items. With the last file of a name, the dependencies on it go too.
void RemoveItems(AgentDocument& document, AgentItems items);

/// Adds a Docking Station copy after a Creatures 3 agent, or the reverse, under a name of its own.
/// Returns the position of the copy, or nothing when the block is neither.
std::optional<int> DuplicateAgentAsOtherType(AgentDocument& document, int block);

/// Where a script stands after a block was inserted at this position.
AgentScriptId AfterInsertion(int insertedBlock, AgentScriptId script);
