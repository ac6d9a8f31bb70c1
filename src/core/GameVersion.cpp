#include "core/GameVersion.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

namespace {

struct GameNames
{
    const char* display;
    const char* brief;
    const char* folder;
};

/// By the numbers of the games; the first row is for any other number.
constexpr GameNames kNames[] = {
    {"Unknown", "?", "c1"},
    {"Creatures 1", "C1", "c1"},
    {"Creatures 2", "C2", "c2"},
    {"Creatures 3 / Docking Station", "C3/DS", "c3"},
    {"Creatures Village", "CV", "cv"},
    {"Sea-Monkeys", "SM", "sm"},
};

const GameNames& NamesOf(GameVersion version)
{
    const auto number = static_cast<std::size_t>(version);
    return kNames[number < std::size(kNames) ? number : 0];
}

} // namespace

const char* GameVersionDisplayName(GameVersion version)
{
    return NamesOf(version).display;
}

const char* GameVersionShortName(GameVersion version)
{
    return NamesOf(version).brief;
}

const char* GameFolderName(GameVersion version)
{
    return NamesOf(version).folder;
}

GameVersion GameOfFolder(std::string_view name)
{
    const auto* game = std::ranges::find(kAllGames, name, GameFolderName);
    return game == std::end(kAllGames) ? GameVersion::Unknown : *game;
}
