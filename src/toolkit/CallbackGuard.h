#pragma once

#include <memory>
#include <utility>

/// Drops callbacks that come back after their owner is gone.
///
/// The owner holds it as a member and wraps what it hands to workers and deferred calls:
/// `executor.Execute(script, m_guard.Wrap([this](...) { ... }))`. Both ends live on the GUI thread.
class CallbackGuard
{
public:
    CallbackGuard() : m_alive(std::make_shared<char>()) {}
    CallbackGuard(const CallbackGuard&) = delete;
    CallbackGuard& operator=(const CallbackGuard&) = delete;

    template<typename Callback>
    auto Wrap(Callback callback) const
    {
        return [alive = std::weak_ptr<char>(m_alive), callback = std::move(callback)](auto&&... arguments) mutable {
            if (!alive.expired())
                callback(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    /// Drops everything that was wrapped so far, as if the owner were gone.
    void Renew() { m_alive = std::make_shared<char>(); }

private:
    std::shared_ptr<char> m_alive;
};
