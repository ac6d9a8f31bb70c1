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
    bool Execute(const std::string& script, std::string& reply, int& errorCode) override;
    bool TestConnection() override;
    int GetDetectedGameVersion() const override { return 0; }
    int GetPort() const override { return GetConfig().port; }

private:
    bool Probe() override;
    bool Run(const ConnectionConfig& config, const std::string& script, std::string& reply, int& errorCode);

    /// Connects to the configured port, or else to a running copy of the game. The port that answered; 0 for none.
    int ConnectToGame(LoopbackClient& client, const ConnectionConfig& config);
    bool ConnectToPort(LoopbackClient& client, const ConnectionConfig& config, int port);

    std::mutex m_command; ///< held for a whole command, so that commands run one after the other
};

} // namespace CreatureConnection
