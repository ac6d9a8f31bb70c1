#pragma once

#include "toolkit/CallbackGuard.h"

#include <wx/timer.h>

#include <chrono>
#include <functional>

/// Asks the game something again and again, each time a while after the last answer is in: there is never more than one
/// question under way.
class RepeatedQuestion
{
public:
    /// Asks, and calls `answered` when the answer has come or won't come, or at once when there is nobody to ask.
    using Ask = std::function<void(std::function<void()> answered)>;

    RepeatedQuestion(std::chrono::milliseconds pause, Ask ask);

    /// Asks at once, unless an answer is still on its way, and goes on until it is stopped.
    void Start();
    /// An answer that is still on its way comes, but nothing follows it.
    void Stop();
    bool IsRunning() const { return m_isRunning; }

private:
    void AskOnce();
    void Wait();

    const int m_pause; ///< in milliseconds
    const Ask m_ask;
    bool m_isRunning = false;
    bool m_isAsking = false;
    wxTimer m_timer;
    CallbackGuard m_guard;
};
