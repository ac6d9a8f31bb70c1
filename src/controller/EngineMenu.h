#pragma once

#include "connection/EngineInfo.h"

#include <vector>

class IAppFrame;

/// The "Connect To" menu: the running copies of the newer games, and the one that the user chose.
class EngineMenu
{
public:
    explicit EngineMenu(IAppFrame& frame);

    /// Lists the running engines anew and follows the chosen one to its current port.
    void Refresh();

    /// Chooses an entry of the list last shown; -1 lets the program find a game by itself.
    void Select(int index);
    bool CanSelect(int index) const;

private:
    IAppFrame& m_frame;
    std::vector<CreatureConnection::EngineInstance> m_instances;
};
