#include "connection/BasicConnection.h"

#include "connection/LoopbackClient.h"

#include <algorithm>
#include <utility>

namespace CreatureConnection {

BasicConnection::BasicConnection(ConnectionType type, std::stop_token stop) : m_stop(std::move(stop))
{
    m_info.type = type;
}

void BasicConnection::Disconnect()
{
    SetState(ConnectionState::Disconnected);
}

bool BasicConnection::IsConnected() const
{
    return GetInfo().state == ConnectionState::Connected;
}

bool BasicConnection::ConnectWithRetry(int attempts, int delayMs)
{
    constexpr int kMaxDelayMs = 10000;
    for (int attempt = 1; attempt <= attempts; ++attempt) {
        if (Probe())
            return true;
        if (attempt < attempts && !PauseFor(std::chrono::milliseconds(delayMs), m_stop))
            return false;
        delayMs = std::clamp(delayMs, 0, kMaxDelayMs / 2) * 2;
    }
    return false;
}

ConnectionInfo BasicConnection::GetInfo() const
{
    const std::lock_guard held(m_lock);
    return m_info;
}

ConnectionConfig BasicConnection::GetConfig() const
{
    const std::lock_guard held(m_lock);
    return m_config;
}

void BasicConnection::SetConfig(const ConnectionConfig& config)
{
    const std::lock_guard held(m_lock);
    if (m_info.state != ConnectionState::Connected)
        m_config = config;
}

std::uint64_t BasicConnection::GetLastResultSize() const
{
    const std::lock_guard held(m_lock);
    return m_lastResultSize;
}

void BasicConnection::SetPersistentConnection(bool persistent)
{
    const std::lock_guard held(m_lock);
    m_config.persistentConnection = persistent;
}

bool BasicConnection::IsPersistentConnection() const
{
    return GetConfig().persistentConnection;
}

void BasicConnection::BeginConnecting()
{
    const std::lock_guard held(m_lock);
    m_info.state = ConnectionState::Connecting;
    m_info.lastError.clear();
    m_info.isAnswerLate = false;
}

void BasicConnection::SetState(ConnectionState state)
{
    const std::lock_guard held(m_lock);
    m_info.state = state;
}

void BasicConnection::NoteLateAnswer()
{
    const std::lock_guard held(m_lock);
    m_info.isAnswerLate = true;
}

bool BasicConnection::Fail(ConnectionState state, const std::string& error)
{
    const std::lock_guard held(m_lock);
    m_info.state = state;
    m_info.lastError = error;
    return false;
}

void BasicConnection::Accept(const GameReply& received, std::string& reply)
{
    reply = received.Text();
    const std::lock_guard held(m_lock);
    m_info.lastReply = reply;
    m_lastResultSize = reply.size();
}

void BasicConnection::SetPort(int port)
{
    const std::lock_guard held(m_lock);
    m_config.port = port;
}

} // namespace CreatureConnection
