#pragma once

#include "core/GameVersion.h"

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

/// Family, genus, species and event of an installed script.
using StandInKey = std::array<int, 4>;

/// What a variable of the game holds.
struct StandInValue
{
    enum Kind
    {
        Number,
        Text,
        Agent,
    };

    Kind kind = Number;
    double number = 0; ///< also the agent's unid, -1 for none
    std::string text = {};
};

/// Variables and attributes, each under the words that name it.
using StandInValues = std::map<std::string, StandInValue, std::less<>>;

struct StandInAgent
{
    int family = 0;
    int genus = 0;
    int species = 0;
    int unid = 0;
    int x = 0;
    int y = 0;
    StandInKey running = {-1, -1, -1, -1}; ///< the script it runs, or four times -1
    StandInValues values = {};
};

/// What a stand-in game knows: its scripts, agents and debugger.
struct StandInWorld
{
    GameVersion game = GameVersion::Creatures3;
    std::map<StandInKey, std::string> scripts;
    std::vector<StandInAgent> agents;
    StandInValues values;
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

    /// Null when there is none.
    StandInAgent* Find(int unid);
    /// The agents of a classifier, where 0 stands for any number.
    std::vector<int> FindAll(int family, int genus, int species) const;
};

struct StandInResult
{
    bool accepted = true;
    std::string text; ///< what the script printed, or why it was refused
};

/// Takes every script that is right by the game's command table. Blocks, variables, agents, scripts and the debugger
/// work; other commands are remembered where a value of the same name reads them, and do nothing else. What is wrong is
/// refused as a game does it, with "Invalid command" or "Invalid TARG".
StandInResult RunInStandInWorld(StandInWorld& world, std::string_view script);
