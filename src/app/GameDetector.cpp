#include "app/GameDetector.h"

#include "connection/AsyncGameExecutor.h"
#include "connection/EngineTarget.h"
#include "connection/GameConnection.h"

bool GameDetector::Start()
{
    const std::optional<CreatureConnection::EngineInstance> choice = EngineTarget::Current();
    if (m_isRunning && choice == m_choice)
        return false;
    Cancel();
    m_choice = choice;
    m_isRunning = true;

    auto report = m_guard.Wrap([this](GameVersion found) {
        m_isRunning = false;
        m_onFound(found);
    });
    m_thread = std::jthread([report](const std::stop_token& stop) {
        GameConnection connection(stop);
        const GameVersion found = connection.DetectAndConnect();
        AsyncGameExecutor::PostToApplication([report, found]() mutable { report(found); });
    });
    return true;
}

bool GameDetector::Cancel()
{
    m_guard.Renew(); // A result that is already on its way is dropped with it.
    m_thread.request_stop();
    return std::exchange(m_isRunning, false);
}
