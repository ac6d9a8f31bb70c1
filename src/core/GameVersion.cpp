#include "core/GameVersion.h"

#include <algorithm>
#include <iterator>

const char* GameVersionDisplayName(GameVersion version)
{
    switch (version) {
    case GameVersion::Creatures1:
        return "Creatures 1";
    case GameVersion::Creatures2:
        return "Creatures 2";
    case GameVersion::Creatures3:
        return "Creatures 3 / Docking Station";
    case GameVersion::CreaturesVillage:
        return "Creatures Village";
    case GameVersion::SeaMonkeys:
        return "Sea-Monkeys";
    default:
        return "Unknown";
    }
}

const char* GameVersionShortName(GameVersion version)
{
    switch (version) {
    case GameVersion::Creatures1:
        return "C1";
    case GameVersion::Creatures2:
        return "C2";
    case GameVersion::Creatures3:
        return "C3/DS";
    case GameVersion::CreaturesVillage:
        return "CV";
    case GameVersion::SeaMonkeys:
        return "SM";
    default:
        return "?";
    }
}

const char* GameFolderName(GameVersion version)
{
    switch (version) {
    case GameVersion::Creatures2:
        return "c2";
    case GameVersion::Creatures3:
        return "c3";
    case GameVersion::CreaturesVillage:
        return "cv";
    case GameVersion::SeaMonkeys:
        return "sm";
    default:
        return "c1";
    }
}

GameVersion GameOfFolder(std::string_view name)
{
    const auto* game = std::ranges::find(kAllGames, name, GameFolderName);
    return game == std::end(kAllGames) ? GameVersion::Unknown : *game;
}
