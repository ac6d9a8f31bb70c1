#pragma once

#include "connection/Connection.h"
#include "connection/EngineInfo.h"
#include "core/GameVersion.h"

#include <filesystem>
#include <optional>

/// The running copy of a game that scripts go to: one for the whole program, safe on every thread. The user can choose
/// a copy of a newer game; otherwise it is the one that the window is connected to.
namespace EngineTarget {

/// \name The user's choice. A chosen copy whose port isn't positive is no longer running.
/// @{
void Select(const CreatureConnection::EngineInstance& instance);
/// Back to whatever copy is found.
void Clear();
std::optional<CreatureConnection::EngineInstance> Current();
/// @}

/// Says which copy the window is connected to, if any, and for which game.
void SetConnected(GameVersion game, const std::optional<CreatureConnection::EngineInstance>& copy);

/// The one copy that scripts for this game may go to; nothing as long as any will do.
std::optional<CreatureConnection::EngineInstance> For(GameVersion game);

/// The copy was found running, perhaps at another port: whoever asks for it gets that from now on.
void Update(const CreatureConnection::EngineInstance& found);

/// Makes a connection go to the chosen copy and nowhere else. Changes nothing when none is chosen.
void ApplyTo(CreatureConnection::ConnectionConfig& config);

/// Makes a connection go to the given copy and nowhere else.
void ApplyTo(CreatureConnection::ConnectionConfig& config, const CreatureConnection::EngineInstance& copy);

/// The chosen copy's machine.cfg; empty when none is chosen.
std::filesystem::path MachineCfgPath();

/// The machine.cfg of the chosen copy, else of the connected one, else of any that runs; empty for none.
std::filesystem::path FindMachineCfgPath();

} // namespace EngineTarget
