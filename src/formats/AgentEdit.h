#pragma once

#include "formats/AgentDocument.h"
#include "formats/Positions.h"

#include <map>

/// Functions that change which items an agent document has, and say where the others then stand. Open editors follow
/// their scripts and files with these.

/// A block as the user gets it when adding an agent of this kind.
AgentBlock NewAgentBlock(AgentBlockKind kind);

/// Items that are to be removed together, all named by their positions before the removal.
struct AgentItems
{
    struct OfBlock
    {
        Positions descriptions;
        Positions dependencies;
        Positions installScripts; ///< from 0, while `AgentScriptId` counts from 1
        Positions otherInts;
        Positions otherStrings;
        bool removeScript = false;

        bool Empty() const;
    };

    Positions blocks;
    Positions files;
    Positions unknownChunks;
    std::map<int, OfBlock> inBlocks; ///< by the position of the block

    /// Drops what the document doesn't have, and the contents of blocks that are removed themselves.
    void Restrict(const AgentDocument& document);

    /// Where a script stands after the removal; nothing when it is removed. For a file, `files` tells the same.
    std::optional<AgentScriptId> AfterRemoval(const AgentScriptId& script) const;
};

/// Removes the items. With the last file of a name, the dependencies on it go too.
void RemoveItems(AgentDocument& document, AgentItems items);

/// Adds a Docking Station copy after a Creatures 3 agent, or the reverse, under a name of its own.
/// Returns the position of the copy, or nothing when the block is neither.
std::optional<int> DuplicateAgentAsOtherType(AgentDocument& document, int block);

/// Where a script stands after a block was inserted at this position.
AgentScriptId AfterInsertion(int insertedBlock, AgentScriptId script);
