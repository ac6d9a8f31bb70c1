#pragma once

#include "core/GameVersion.h"

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

/// Family, genus, species and event of an installed script.
using StandInKey = std::array<int, 4>;

struct StandInAgent
{
    int family = 0;
    int genus = 0;
    int species = 0;
    int unid = 0;
    int x = 0;
    int y = 0;
    StandInKey running = {-1, -1, -1, -1}; ///< the script it runs, or four times -1
};

/// What a stand-in game knows: its scripts, agents and debugger.
struct StandInWorld
{
    GameVersion game = GameVersion::Creatures3;
    std::map<StandInKey, std::string> scripts;
    std::vector<StandInAgent> agents;
    int pointed = -1; ///< unid of the agent under the pointer
    int tacked = -1;  ///< unid of the agent that the debugger follows
    bool paused = false;
    int ticks = 0;
    bool listsInBulk = true; ///< whether "gids dump" is known
    int communityEdition = 0;
    int engineVersion = 2;
    bool contextTags = false;
    std::vector<std::string> debugLines; ///< waiting for "dbg: poll", each with its "[2 15 1000 9 0]" in front

    /// A few toys with scripts, enough to try every part of the program.
    static StandInWorld Sample(GameVersion game);
};

struct StandInResult
{
    bool accepted = true;
    std::string text; ///< what the script printed, or why it was refused
};

/// Runs the small part of CAOS that the program itself sends, and answers anything else as a game does: with
/// "Invalid command" or "Invalid TARG".
StandInResult RunInStandInWorld(StandInWorld& world, std::string_view script);
