#pragma once

#include "connection/AsyncGameExecutor.h"
#include "scriptorium/ScriptListing.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class IAppFrame;

/// What the running game has to say about its scripts. Questions go there one after the other, in the background.
///
/// Each is for the copy of the game that the window shows when it is asked, and never reaches another. Answers arrive
/// on the GUI thread; callers see to it that they don't outlive what they use.
class LiveScripts
{
public:
    enum class Outcome
    {
        Done,
        Unreachable, ///< no answer, or none that makes sense
        Withdrawn,   ///< the window shows another game now; whether this one did what it was asked isn't known
    };

    explicit LiveScripts(IAppFrame& frame) : m_frame(frame) {}

    /// Whether the window has a game to ask.
    bool IsConnected() const;

    /// Asks what is below some places: as many of them, from the first on, as one question can hold. Nothing when the
    /// game gives no answer.
    using Numbers = std::vector<std::vector<int>>;
    void List(const std::vector<ScriptPath>& places, std::function<void(const std::optional<Numbers>&)> then);

    /// Fetches the source of a script, as game text; empty when there is no such script.
    void Fetch(const ScriptKey& script, std::function<void(Outcome outcome, const std::string& source)> then);

    /// Removes a script from the game. The request is sent once at most. `refusal` is what the game has against it.
    void Delete(const ScriptKey& script, std::function<void(Outcome outcome, const std::string& refusal)> then);

private:
    /// Sends a script. The answer counts as `Done` even when the game refuses it.
    void Send(std::string script, std::function<void(Outcome outcome, const std::string& reply, int errorCode)> then);

    IAppFrame& m_frame;
    GameVersion m_game = GameVersion::Unknown; ///< that the executor is for
    AsyncGameExecutor m_executor;
};
