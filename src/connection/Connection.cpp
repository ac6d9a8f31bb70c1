#include "connection/Connection.h"

#include "connection/C1C2SocketConnection.h"
#include "connection/SocketConnection.h"

namespace CreatureConnection {

std::unique_ptr<IConnection> CreateConnection(ConnectionType type, std::stop_token stop)
{
    if (type == ConnectionType::C1C2Socket)
        return std::make_unique<C1C2SocketConnection>(std::move(stop));
    return std::make_unique<SocketConnection>(std::move(stop));
}

const char* GameLabel(int game)
{
    switch (game) {
    case 1:
        return "Creatures 1";
    case 2:
        return "Creatures 2";
    default:
        return "Creatures 1 or 2";
    }
}

} // namespace CreatureConnection
