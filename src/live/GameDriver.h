#pragma once

#include "ui/CallbackGuard.h"

#include <wx/timer.h>

#include <functional>
#include <optional>

class IAppFrame;

/// Pauses the window's game, lets it run, and drives it: then the game stands, and the driver moves it on tick by tick
/// while the watches follow. Also knows which agent the game's own debugger holds.
class GameDriver
{
public:
    /// Brings all watches up to date and then calls `then`.
    using RefreshWatches = std::function<void(std::function<void()> then)>;

    GameDriver(IAppFrame& frame, RefreshWatches refreshWatches);
    /// Lets a driven game go.
    ~GameDriver();
    GameDriver(const GameDriver&) = delete;
    GameDriver& operator=(const GameDriver&) = delete;

    bool IsPaused() const;
    bool IsDriving() const;
    bool IsFast() const;

    void PauseOrResume();
    void Step();
    void SetDriving(bool driving);
    void SetFast(bool fast);

    /// The agent that the game's debugger holds, by its unique id.
    std::optional<int> GetTackedAgent() const;
    /// Asks the game for it, then calls `then`.
    void QueryTackedAgent(std::function<void()> then);

    void OnGameChanged();
    void OnConnected();
};
