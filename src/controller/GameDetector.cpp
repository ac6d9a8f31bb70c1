#include "controller/GameDetector.h"

#include "connection/EngineTarget.h"
#include "connection/GameConnection.h"

bool GameDetector::Start()
{
    const std::optional<CreatureConnection::EngineInstance> choice = EngineTarget::Current();
    if (m_task.IsRunning() && choice == m_choice)
        return false;
    m_choice = choice;
    m_task.Run([](const std::stop_token& stop) { return GameConnection(stop).DetectAndConnect(); },
               [this](GameVersion found) { m_onFound(found); });
    return true;
}
