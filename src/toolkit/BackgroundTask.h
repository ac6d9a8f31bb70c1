#pragma once

#include "core/CrashHandler.h"
#include "core/PostToApplication.h"
#include "toolkit/CallbackGuard.h"

#include <stop_token>
#include <thread>
#include <utility>

/// One piece of work at a time on a thread of its own, followed by something on the GUI thread.
///
/// Its owner holds it as a member: when the owner goes, the work is told to stop, waited for, and what should have
/// followed is dropped. The work must therefore look at its stop token wherever it may take long.
class BackgroundTask
{
public:
    BackgroundTask() = default;
    ~BackgroundTask() { Cancel(); }
    BackgroundTask(const BackgroundTask&) = delete;
    BackgroundTask& operator=(const BackgroundTask&) = delete;

    /// Runs `work(stop)` elsewhere, then `then(result)` here. Work that still runs is cancelled first.
    template<typename Work, typename Then>
    void Run(Work work, Then then)
    {
        Cancel();
        m_isRunning = true;
        auto finish = m_guard.Wrap([this, then = std::move(then)](auto&& result) mutable {
            m_isRunning = false;
            then(std::forward<decltype(result)>(result));
        });
        m_thread = std::jthread([work = std::move(work), finish = std::move(finish)](std::stop_token stop) mutable {
            const CrashHandler::ThreadStack stack;
            auto result = work(stop);
            PostToApplication(
                [finish = std::move(finish), result = std::move(result)]() mutable { finish(std::move(result)); });
        });
    }

    /// Tells the work to stop. `then` is called nevertheless.
    void RequestStop() { m_thread.request_stop(); }

    /// Gives the work up; nothing follows. False when none was running.
    bool Cancel()
    {
        m_guard.Renew(); // Drops a result that is already on its way.
        m_thread.request_stop();
        if (m_thread.joinable())
            m_thread.join();
        return std::exchange(m_isRunning, false);
    }

    bool IsRunning() const { return m_isRunning; }

private:
    bool m_isRunning = false;
    CallbackGuard m_guard;
    std::jthread m_thread;
};
