#pragma once

#include "formats/AgentDocument.h"

#include <compare>

/// What an item of an agent editor's tree stands for.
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
    int index = 0; ///< its position in the list that it stands in; 0 for everything else

    auto operator<=>(const AgentItem&) const = default;

    static AgentItem ForScript(const AgentScriptId& script)
    {
        return script.kind == AgentScriptId::Remove ? AgentItem{RemoveScript, script.block, 0}
                                                    : AgentItem{InstallScript, script.block, script.index - 1};
    }
    bool IsScript() const { return kind == InstallScript || kind == RemoveScript; }
    /// The script that it stands for.
    AgentScriptId GetScript() const
    {
        return kind == RemoveScript ? AgentScriptId{block, AgentScriptId::Remove, 0}
                                    : AgentScriptId{block, AgentScriptId::Install, index + 1};
    }
};
