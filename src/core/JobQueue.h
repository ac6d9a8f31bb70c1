#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

/// Runs jobs one after the other, in the order given, on a thread of its own.
class JobQueue
{
public:
    JobQueue();
    /// Waits for all jobs.
    ~JobQueue() { Finish(); }

    void Add(std::function<void()> job);

    /// Waits until all jobs are done. No job may call it.
    void Finish();

private:
    void Work(const std::stop_token& stop);

    std::mutex m_lock;
    std::condition_variable_any m_changed;
    std::deque<std::function<void()>> m_jobs; ///< the first one runs
    std::jthread m_worker;
};
