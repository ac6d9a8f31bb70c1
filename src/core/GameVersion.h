#pragma once

#include <string_view>

/// The games whose scripts the program knows. The numbers are stored in settings and sent to the bridge.
enum class GameVersion : int
{
    Unknown = 0,
    Creatures1 = 1,
    Creatures2 = 2,
    Creatures3 = 3, ///< Creatures 3 and Docking Station
    CreaturesVillage = 4,
    SeaMonkeys = 5,
};

/// All games, in the order in which they are offered.
inline constexpr GameVersion kAllGames[] = {GameVersion::Creatures1, GameVersion::Creatures2, GameVersion::Creatures3,
                                            GameVersion::CreaturesVillage, GameVersion::SeaMonkeys};

/// The game's name as the user knows it; "Unknown" for any other value.
const char* GameVersionDisplayName(GameVersion version);

/// The game's name where there is little room: "C3/DS" for Creatures 3 and Docking Station; "?" for any other value.
const char* GameVersionShortName(GameVersion version);

/// The short name of the game's data folder: c1, c2, c3, cv or sm; c1 for any other value.
const char* GameFolderName(GameVersion version);

/// The game with that short name; `Unknown` for any other text.
GameVersion GameOfFolder(std::string_view name);

/// Whether the game belongs to the newer engine family, which is reached over TCP.
constexpr bool IsNewerGame(GameVersion version)
{
    return version >= GameVersion::Creatures3 && version <= GameVersion::SeaMonkeys;
}

/// The game whose agent files are meant: the given one, or Creatures 3 where that has none.
constexpr GameVersion GameForAgents(GameVersion version)
{
    return IsNewerGame(version) ? version : GameVersion::Creatures3;
}

/// Whether the game takes the sections of a script one by one, not the script as a whole.
constexpr bool TakesSections(GameVersion version)
{
    return version == GameVersion::Creatures2 || IsNewerGame(version);
}

/// Whether a connection to one of the games also serves the other.
constexpr bool IsSameGameFamily(GameVersion a, GameVersion b)
{
    return a == b || (IsNewerGame(a) && IsNewerGame(b));
}
