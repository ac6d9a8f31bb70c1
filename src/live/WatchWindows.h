#pragma once

#include <functional>

class GameDriver;
class IAppFrame;

/// The open watches of a main window. Each is a window of its own.
class WatchWindows
{
public:
    explicit WatchWindows(IAppFrame& frame) : m_frame(frame) {}

    /// Watches an agent by its unique id; -1 is a global watch, -2 whatever is under the pointer.
    void Open(GameDriver& driver, int family, int genus, int species, int agent);
    void CloseAll();
    bool IsEmpty() const;

    /// Brings all of them up to date, then calls `then` once.
    void Refresh(std::function<void()> then);

private:
    IAppFrame& m_frame;
};
