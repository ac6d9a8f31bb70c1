#include "core/JobQueue.h"

#include "core/CrashHandler.h"

JobQueue::JobQueue() : m_worker([this](const std::stop_token& stop) { Work(stop); }) {}

void JobQueue::Add(std::function<void()> job)
{
    const std::lock_guard held(m_lock);
    m_jobs.push_back(std::move(job));
    m_changed.notify_all();
}

void JobQueue::Finish()
{
    std::unique_lock held(m_lock);
    m_changed.wait(held, [this] { return m_jobs.empty(); });
}

void JobQueue::Work(const std::stop_token& stop)
{
    const CrashHandler::ThreadStack stack;
    std::unique_lock held(m_lock);
    while (m_changed.wait(held, stop, [this] { return !m_jobs.empty(); })) {
        std::function<void()>& job = m_jobs.front(); // Stays valid while jobs are added.
        held.unlock();
        job();
        held.lock();
        m_jobs.pop_front();
        m_changed.notify_all();
    }
}
