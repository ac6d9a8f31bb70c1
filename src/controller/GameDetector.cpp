#include "controller/GameDetector.h"

#include "connection/EngineTarget.h"

bool GameDetector::Start()
{
    const std::optional<CreatureConnection::EngineInstance> choice = EngineTarget::Current();
    if (m_task.IsRunning() && IsSameCopy(choice, m_choice))
        return false;
    m_choice = choice;
    m_task.Run(
        [](const std::stop_token& stop) {
            GameConnection connection(stop);
            connection.DetectAndConnect();
            return connection.GetTarget();
        },
        [this](const GameTarget& found) { m_onFound(found); });
    return true;
}
