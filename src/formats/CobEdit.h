#pragma once

#include "formats/CobDocument.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A document with one new agent.
CobDocument NewCob(CobDocument::Version version);

/// Functions that change which items an object document has, within what its version can hold, and say where the others
/// then stand. Open editors follow their scripts with these. New items go to the end of their list; their position is
/// returned.

/// Creatures 2 only.
std::optional<int> AddAgent(CobDocument& document);

/// Adds an empty event script, or in Creatures 1 an install script.
std::optional<int> AddScript(CobDocument& document, int agent, CobScriptKind kind);

/// Creatures 2 only. Whether it is a sprite or a sound is told by the name's extension.
std::optional<int> AddRequiredFile(CobDocument& document, int agent, const std::string& name);

/// Creatures 2 only. Each agent whose scripts mention the file gets it as a required file, too.
std::optional<int> AddEmbeddedFile(CobDocument& document, const std::string& name, std::vector<std::uint8_t> data);

/// Whether two file names are the same to the game, which ignores their case.
bool IsSameCobFile(std::string_view a, std::string_view b);

/// A Creatures 2 document keeps at least one agent and all its install and remove scripts, a Creatures 1 document
/// exactly one agent.
bool CanRemoveAgent(const CobDocument& document, int agent);
bool CanRemoveScript(const CobDocument& document, const CobScriptId& script);

/// These return false, and change nothing, when the item isn't there or can't be removed.
bool RemoveAgent(CobDocument& document, int agent);
bool RemoveScript(CobDocument& document, const CobScriptId& script);
bool RemoveRequiredFile(CobDocument& document, int agent, int index);
bool RemoveEmbeddedFile(CobDocument& document, int index);

/// Where a script stands after the removal; nothing when it is removed itself.
std::optional<CobScriptId> AfterAgentRemoval(const CobScriptId& script, int removedAgent);
std::optional<CobScriptId> AfterScriptRemoval(const CobScriptId& script, const CobScriptId& removed);
