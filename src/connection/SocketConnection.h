#pragma once

#include "connection/BasicConnection.h"
#include "connection/LoopbackClient.h"

#include <mutex>

namespace CreatureConnection {

/// The transport of the newer games. Each script has a connection of its own, which the game closes after its reply.
class SocketConnection : public BasicConnection
{
public:
    explicit SocketConnection(std::stop_token stop = {});

    /// Opens nothing: each command does.
    bool Connect() override;
    void Disconnect() override;
    bool Execute(const std::string& script, std::string& reply, int& errorCode) override;
    bool TestConnection() override;
    bool ConnectWithRetry(int attempts, int delayMs) override;
    int GetDetectedGameVersion() const override { return 0; }

private:
    bool Run(const ConnectionConfig& config, const std::string& script, std::string& reply, int& errorCode);
    bool ConnectToGame(LoopbackClient& client, const ConnectionConfig& config, int& port);
    bool ConnectToPort(LoopbackClient& client, const ConnectionConfig& config, int port);

    std::mutex m_command; ///< held for a whole command, so that commands run one after the other
};

} // namespace CreatureConnection
