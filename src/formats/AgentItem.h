#pragma once

#include "formats/AgentDocument.h"

#include <wx/string.h>

#include <compare>
#include <vector>

/// Names a part of an agent document, or a group of them, as the tree of an agent editor shows it.
struct AgentItem
{
    enum Kind : int
    {
        Root,
        Agent,
        AgentProperties,
        DescriptionsGroup,
        Description,
        DependenciesGroup,
        Dependency,
        ScriptsGroup,
        InstallScript,
        RemoveScript,
        OtherTagsGroup,
        OtherIntTag,
        OtherStringTag,
        FilesGroup,
        File,
        UnknownChunksGroup,
        UnknownChunk,
    };

    Kind kind = Root;
    int block = 0; ///< the position of the agent that it belongs to; 0 outside agents
    int index = 0; ///< its position in the list that it stands in; 0 for agents and what isn't in a list

    auto operator<=>(const AgentItem&) const = default;

    static AgentItem ForScript(const AgentScriptId& script)
    {
        return script.kind == AgentScriptId::Remove ? AgentItem{RemoveScript, script.block, 0}
                                                    : AgentItem{InstallScript, script.block, script.index - 1};
    }
    /// Its position in the list that it stands in.
    int& Position() { return kind == Agent ? block : index; }
    int Position() const { return kind == Agent ? block : index; }

    /// Whether it is a part of an agent.
    bool IsInAgent() const { return kind > Agent && kind <= OtherStringTag; }
    bool IsScript() const { return kind == InstallScript || kind == RemoveScript; }
    /// The script that it stands for.
    AgentScriptId GetScript() const
    {
        return kind == RemoveScript ? AgentScriptId{block, AgentScriptId::Remove, 0}
                                    : AgentScriptId{block, AgentScriptId::Install, index + 1};
    }
};

/// Whether the document has what the item stands for.
bool HasItem(const AgentDocument& document, const AgentItem& item);
/// What the tree calls an item that the document has.
wxString MakeItemLabel(const AgentDocument& document, const AgentItem& item);
/// What the tree shows directly below an item, in order.
std::vector<AgentItem> GetItemsBelow(const AgentDocument& document, const AgentItem& item);
/// The kind of item below which those of this kind stand.
AgentItem::Kind GetParentKind(AgentItem::Kind kind);
/// Whether items of this kind can be removed. Groups can't.
bool IsRemovable(AgentItem::Kind kind);
/// Removes an item that the document has from its list.
void EraseItem(AgentDocument& document, const AgentItem& item);
