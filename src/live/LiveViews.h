#pragma once

#include "live/GameDriver.h"
#include "live/Profiling.h"
#include "live/WatchWindows.h"
#include "ui/IAppFrame.h"
#include "ui/WindowFollower.h"

/// Looking into the game while it runs: what its agents hold, what its scripts write, and driving it.
class LiveViews : public Capability, public WindowFollower
{
public:
    explicit LiveViews(IAppFrame& frame);

    void ApplyTheme(const ThemeColors&) override {}
    void OnGameChanged() override { m_driver.OnGameChanged(); }
    void OnConnected() override { m_driver.OnConnected(); }

private:
    void AddCommands();

    IAppFrame& m_frame;
    WatchWindows m_watches;
    GameDriver m_driver;
    Profiling m_profiling;
};
