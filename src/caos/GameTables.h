#pragma once

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "core/GameVersion.h"

#include <filesystem>
#include <optional>
#include <string>

/// Where a table about a game lies: the user's own file, else the one that came with the program. It need not exist.
std::filesystem::path FindGameTable(GameVersion game, const std::string& name);

/// A game's command table, and the help for it.
struct GameCommands
{
    CAOSSyntax syntax;
    CAOSReference reference;
};

/// Reads both from the user's own files and those that came with the program. The command table is empty when none can
/// be read.
GameCommands LoadGameCommands(GameVersion game);

/// Reads a game's command table from a certain file. Nothing when that isn't one.
std::optional<CAOSSyntax> LoadCommandTable(GameVersion game, const std::filesystem::path& file);
