#pragma once

#include "connection/GameConnection.h"
#include "toolkit/BackgroundTask.h"

#include <functional>
#include <optional>

/// Finds out which game runs, without making the window wait. Used on the GUI thread.
class GameDetector
{
public:
    /// Gets the copy that was found; no game when there is none.
    using Callback = std::function<void(const GameTarget& found)>;

    explicit GameDetector(Callback onFound) : m_onFound(std::move(onFound)) {}

    /// Starts a run. One that is under way goes on when the user's choice of engine is still the one it began with,
    /// otherwise it is given up. False when nothing new was started.
    bool Start();

    bool IsRunning() const { return m_task.IsRunning(); }

    /// Gives up a run; its result never arrives.
    void Cancel() { m_task.Cancel(); }

private:
    Callback m_onFound;
    std::optional<CreatureConnection::EngineInstance> m_choice; ///< the engine that the run began with
    BackgroundTask m_task;
};
