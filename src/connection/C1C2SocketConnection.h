#pragma once

#include "connection/BasicConnection.h"

namespace CreatureConnection {

/// The transport of Creatures 1 and 2: finds the bridge that serves the wanted game, and finds it again when the game
/// was closed or moved to another port.
class C1C2SocketConnection : public BasicConnection
{
public:
    explicit C1C2SocketConnection(std::stop_token stop = {});

    bool Connect() override;
    void Disconnect() override;
    bool Execute(const std::string& script, std::string& reply, int& errorCode) override;
    bool TestConnection() override;
    bool ConnectWithRetry(int attempts, int delayMs) override;
    void SetConfig(const ConnectionConfig& config) override;
    int GetDetectedGameVersion() const override;
};

} // namespace CreatureConnection
