#pragma once

#include "core/GameVersion.h"

#include <compare>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// An agent as a game lists it: family, genus, species and unique id. Two that compare equal are the same agent, whose
/// item the inspector's tree keeps: what changes while an agent lives must stay out of the comparison.
struct AgentFGSU
{
    int family = 0;
    int genus = 0;
    int species = 0;
    int unid = 0; ///< its unique id; -1 when the entry stands for the species only

    auto operator<=>(const AgentFGSU&) const = default;
};

using LiveAgents = std::vector<AgentFGSU>; ///< sorted, each agent once

/// Asks a game for all its agents.
std::string AgentListQuestion(GameVersion game);

/// Reads the answer. Nothing when it says something else.
std::optional<LiveAgents> ReadAgentList(GameVersion game, std::string_view reply);

/// The agents of the first list that the second doesn't have.
LiveAgents FindMissing(const LiveAgents& all, const LiveAgents& others);

/// Kills this one agent.
std::string KillCommand(GameVersion game, const AgentFGSU& agent);

/// Kills the agents with just this family, genus and species, and no others: a 0 doesn't stand for any number here.
std::string KillAllCommand(GameVersion game, const AgentFGSU& type);
