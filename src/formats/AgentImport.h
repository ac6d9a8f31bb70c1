#pragma once

#include "formats/AgentDocument.h"

/// How files from disk enter an agent document. All texts are game text.

/// What a script file has for installing an agent, and for removing it again. Either may be empty.
struct ScriptParts
{
    std::string install;
    std::string removal;
};

/// Cuts a script file, whose lines end in line feeds, in two at its "rscr" line. Comments right above that line belong
/// to what follows.
ScriptParts SplitCosIntoInstallAndRemoval(std::string_view text);

/// Adds the parts to an agent: one as a new install script, the other after its remove script. Returns the script to
/// be shown; nothing when both are empty.
std::optional<AgentScriptId> AddScriptParts(AgentDocument& document, int block, const ScriptParts& parts);

/// Adds a file that travels with the agents, and names it in the dependencies of all. Returns its position.
int AddFile(AgentDocument& document, const std::string& name, std::vector<std::uint8_t> data);

/// Whether an agent lacks a dependency on a file of the document.
bool FileChunkHasMissingDeps(const AgentDocument& document, int file);

/// Adds the dependencies that are missing. False when none is.
bool LinkFileChunkToDependencies(AgentDocument& document, int file);
