#pragma once

#include "connection/Connection.h"
#include "connection/EngineInfo.h"

#include <filesystem>
#include <optional>

/// The running copy of a newer game that the user chose, if any: one for the whole program, safe on every thread.
/// A chosen copy whose port isn't positive is no longer running.
namespace EngineTarget {

void Select(const CreatureConnection::EngineInstance& instance);

/// Back to whatever copy is found.
void Clear();

std::optional<CreatureConnection::EngineInstance> Current();

/// Makes a connection go to the chosen copy and nowhere else. Changes nothing when none is chosen.
void ApplyTo(CreatureConnection::ConnectionConfig& config);

/// Makes a connection go to the given copy and nowhere else.
void ApplyTo(CreatureConnection::ConnectionConfig& config, const CreatureConnection::EngineInstance& copy);

/// The chosen copy's machine.cfg; empty when none is chosen.
std::filesystem::path MachineCfgPath();

/// The chosen copy's machine.cfg, else that of a copy that runs; empty for none.
std::filesystem::path FindMachineCfgPath();

} // namespace EngineTarget
