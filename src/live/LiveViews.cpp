#include "live/LiveViews.h"

#include "connection/AsyncGameExecutor.h"
#include "live/LiveGame.h"
#include "ui/CommandIds.h"

LiveViews::LiveViews(IAppFrame& frame)
    : m_frame(frame), m_driver(frame, [](const std::function<void()>& then) { then(); }), m_profiling(frame)
{
    AddCommands();
}

void LiveViews::AddCommands()
{
    const auto isLive = [this] { return HasLiveGame(m_frame); };
    CommandTable& commands = m_frame.GetCommands();
    commands.Add(ID_DebugPause, {[this](int) { m_driver.PauseOrResume(); },
                                 isLive,
                                 {},
                                 [this] { return m_driver.IsPaused() ? "Resume" : "Pause"; }});
    commands.Add(
        ID_DebugStep, [this] { m_driver.Step(); }, [=, this] { return isLive() && m_driver.IsPaused(); });
    commands.Add(ID_DebugDrive, {[this](int) { m_driver.SetDriving(!m_driver.IsDriving()); },
                                 isLive,
                                 [this] { return m_driver.IsDriving(); },
                                 {}});
    commands.Add(ID_DebugFastDrive, {[this](int) { m_driver.SetFast(!m_driver.IsFast()); },
                                     [this] { return m_driver.IsDriving(); },
                                     [this] { return m_driver.IsFast(); },
                                     {}});
    commands.Add(
        ID_DebugFlushInput,
        [this] { m_frame.WhenConnected([this] { m_frame.GetAsyncExecutor().Execute("dbg: flsh", {}); }); }, isLive);
}
