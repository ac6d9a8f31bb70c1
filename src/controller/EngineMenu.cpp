#include "controller/EngineMenu.h"

EngineMenu::EngineMenu(IAppFrame& frame) : m_frame(frame) {}

void EngineMenu::Refresh() {}

void EngineMenu::Select(int) {}

bool EngineMenu::CanSelect(int index) const
{
    return index >= 0 && index < static_cast<int>(m_instances.size());
}
