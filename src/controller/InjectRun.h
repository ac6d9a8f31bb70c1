#pragma once

#include "connection/GameConnection.h"
#include "controller/InjectPlan.h"

#include <cstddef>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <vector>

/// The part of an injection that waits for the game. It needs no window and runs on any thread.

/// What goes into which game.
struct InjectOrder
{
    GameTarget target;
    std::vector<InjectStep> steps;
    std::set<ScriptKey> installed; ///< scripts that the steps replace
};

/// What the game says before anything is sent.
struct GameSurvey
{
    GameTarget answering;                  ///< no game when none answers
    std::set<ScriptKey> installed;         ///< those of the steps' event scripts that it has already
    std::optional<std::size_t> unanswered; ///< the step for which it couldn't tell; nothing may be sent then
};

/// Finds the game, and finds out which scripts would be replaced, where that matters: always in Creatures 1 and 2,
/// which don't replace scripts by themselves, and when the user wants to be asked.
GameSurvey SurveyGame(const InjectOrder& order, bool userIsAsked, const std::stop_token& stop);

/// What became of a step.
struct InjectResult
{
    enum Outcome
    {
        Accepted,
        Refused,
        Unreachable,
    };

    Outcome outcome = Unreachable;
    int errorCode = 0;
    std::string reply;      ///< game text; of a game that couldn't be reached, what came before it broke off
    std::string remark;     ///< on a failure: which script the game has now
    std::string lostScript; ///< a replaced script that couldn't be put back, as game text
};

/// Sends the steps to the copy that was surveyed, up to the first that doesn't reach it: there is a result for each
/// that was tried. Where an old script has to go first, it is kept as a recovery copy meanwhile, and put back unless
/// the new one is accepted; `stop` doesn't come between.
std::vector<InjectResult> CarryOut(const InjectOrder& order, const std::stop_token& stop);
