#pragma once

#include "connection/Connection.h"

#include <mutex>
#include <string>

namespace CreatureConnection {

/// What both transports share: their settings and status, which can be asked for and changed from any thread, also
/// while a command runs.
class BasicConnection : public IConnection
{
public:
    void Disconnect() override;
    bool IsConnected() const override;
    bool ConnectWithRetry(int attempts, int delayMs) override;
    ConnectionInfo GetInfo() const override;
    ConnectionConfig GetConfig() const override;
    void SetConfig(const ConnectionConfig& config) override;
    std::size_t GetBufferSize() const override { return 0; }
    std::uint64_t GetLastResultSize() const override;
    void SetPersistentConnection(bool persistent) override;
    bool IsPersistentConnection() const override;

protected:
    BasicConnection(ConnectionType type, std::stop_token stop);

    /// One attempt of `ConnectWithRetry`: whether the game answers.
    virtual bool Probe() = 0;

    /// Begins an attempt to connect: the last error is forgotten.
    void BeginConnecting();
    void SetState(ConnectionState state);
    void NoteLateAnswer();

    /// Remembers why a command failed. Always false, to be returned.
    bool Fail(ConnectionState state, const std::string& error);

    /// Remembers a reply and hands it out.
    void Accept(const GameReply& received, std::string& reply);

    /// Makes `port` the one to use from now on.
    void SetPort(int port);

    const std::stop_token m_stop;

private:
    mutable std::mutex m_lock; ///< guards what follows; never held while waiting
    ConnectionConfig m_config;
    ConnectionInfo m_info;
    std::uint64_t m_lastResultSize = 0;
};

} // namespace CreatureConnection
