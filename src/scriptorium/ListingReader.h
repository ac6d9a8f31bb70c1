#pragma once

#include "scriptorium/LiveScripts.h"
#include "toolkit/CallbackGuard.h"

/// Reads from the running game which scripts it has, at those places of the tree that somebody wants to see.
class ListingReader
{
public:
    enum class State
    {
        GoesOn,
        Done,
        Failed, ///< the game has given no answer
    };

    /// Says what is wanted, given what is known so far. It is asked after each answer, as each brings new places, and
    /// the user may have unfolded others.
    using Wanted = std::function<std::set<ScriptPath>(const ScriptListing& known)>;
    /// Gets all that is known after each answer.
    using Receiver = std::function<void(State state, const ScriptListing& known)>;

    explicit ListingReader(LiveScripts& game) : m_game(game) {}

    /// Starts from what is known, and takes the place of whatever was being read. However often that happens, one
    /// question at most is on its way: a game that hangs has no queue to work off.
    void Read(ScriptListing known, Wanted wanted, Receiver receive);
    void Stop() { m_isReading = false; }
    bool IsReading() const { return m_isReading; }

private:
    void AskForMissing();
    void Finish(State state);
    void OnAnswer(const std::vector<ScriptPath>& places, const std::optional<LiveScripts::Numbers>& numbers);

    LiveScripts& m_game;
    bool m_isReading = false;
    bool m_isAsking = false;   ///< a question is on its way
    bool m_isObsolete = false; ///< and its answer no longer wanted
    ScriptListing m_known;
    Wanted m_wanted;
    Receiver m_receive;
    CallbackGuard m_guard;
};
