#pragma once

#include <chrono>
#include <mutex>
#include <optional>
#include <vector>

namespace CreatureConnection {

/// Keeps a list that is costly to make for a second, so that look-ups in a row make it once. Safe on every thread.
template<typename T>
class RecentList
{
public:
    template<typename Make>
    std::vector<T> Get(Make make)
    {
        const std::lock_guard held(m_lock);
        if (!m_made || Clock::now() - *m_made >= std::chrono::seconds(1)) {
            m_items = make();
            m_made = Clock::now();
        }
        return m_items;
    }

    /// Keeps a list that was just made for another purpose, so that look-ups agree with it.
    void Set(const std::vector<T>& items)
    {
        const std::lock_guard held(m_lock);
        m_items = items;
        m_made = Clock::now();
    }

private:
    using Clock = std::chrono::steady_clock;

    std::mutex m_lock; ///< guards what follows, and is held while the list is made
    std::vector<T> m_items;
    std::optional<Clock::time_point> m_made;
};

} // namespace CreatureConnection
