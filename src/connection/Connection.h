#pragma once

#include "connection/GameReply.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <stop_token>
#include <string>

/// Everything that talks to a running game. All of it stays on this computer.
namespace CreatureConnection {

/// The transport that is asked for, and the one that answers. The numbers are part of the interface.
enum class ConnectionType : int
{
    Default = 0,    ///< asked for by the newer games; gives `Socket`
    Socket = 1,     ///< the script port of the newer games
    C1C2Socket = 4, ///< the bridge of Creatures 1 and 2
};

enum class ConnectionState : int
{
    Disconnected = 0,
    Connecting = 1,
    Connected = 2,
    Error = 3,
};

/// How a transport reaches its game. Change a copy and hand it back with `SetConfig`.
struct ConnectionConfig
{
    int port = 20001;
    bool fixedPort = false; ///< use `port` and nothing else, instead of looking for a running game
    std::string gameName = "Docking Station";
    bool nameIsDefault = true;
    int timeoutMs = 5000;        ///< for a reply; 0 or less counts as 5000
    int connectTimeoutMs = 2000; ///< 0 or less counts as `timeoutMs`
    bool persistentConnection = false;
    bool executePrefix = false; ///< send the line "execute" ahead of each script, for engines that want it
    int wantedGame = 0;         ///< bridge only: 1 or 2 for that Creatures game; 0 for either
    std::uint64_t listener = 0; ///< the socket that must listen on `port`, or nothing is sent; 0 for any
    std::uint64_t pid = 0;      ///< the game's process: what comes while it ends isn't a whole reply; 0 when unknown

    /// The two times as they are used, always positive.
    int ReplyTimeout() const { return timeoutMs > 0 ? timeoutMs : 5000; }
    int ConnectTimeout() const { return connectTimeoutMs > 0 ? connectTimeoutMs : ReplyTimeout(); }
};

/// How a transport is doing.
struct ConnectionInfo
{
    ConnectionState state = ConnectionState::Disconnected;
    ConnectionType type = ConnectionType::Socket;
    std::string lastError;     ///< why the most recent failure happened, to show to the user
    bool isAnswerLate = false; ///< the last script was sent, but the game hasn't answered in time
    std::string lastReply;
};

/// A road to one running game.
///
/// Failure is a false result, with the reason in `GetInfo().lastError`. It is never the same as an empty reply: that
/// is what a game answers to a script that prints nothing.
class IConnection
{
public:
    virtual ~IConnection() = default;

    virtual bool Connect() = 0;
    virtual void Disconnect() = 0;
    virtual bool IsConnected() const = 0;

    /// Sends one script, as game text, and waits for the reply. True when a reply came, without NUL bytes; `errorCode`
    /// is then 0, or -1 when the bridge reports that the script failed. On false, `reply` holds what came before the
    /// connection broke, if anything did.
    virtual bool Execute(const std::string& script, std::string& reply, int& errorCode) = 0;

    /// Whether the game answers a short script within a second.
    virtual bool TestConnection() = 0;

    /// Probes the game up to `attempts` times, with growing pauses that begin at `delayMs`.
    virtual bool ConnectWithRetry(int attempts, int delayMs) = 0;

    virtual ConnectionInfo GetInfo() const = 0;
    virtual ConnectionConfig GetConfig() const = 0;

    /// Ignored while connected.
    virtual void SetConfig(const ConnectionConfig& config) = 0;

    virtual std::size_t GetBufferSize() const = 0;
    virtual std::uint64_t GetLastResultSize() const = 0;
    virtual void SetPersistentConnection(bool persistent) = 0;
    virtual bool IsPersistentConnection() const = 0;

    /// The Creatures game, 1 or 2, that the bridge serves; 0 before one is found, and for the newer games.
    virtual int GetDetectedGameVersion() const = 0;

    /// The port of the game that was connected to last.
    virtual int GetPort() const = 0;
};

/// Makes the transport; never an empty pointer. When `stop` is requested, whatever it is waiting for ends at once as a
/// failure, and so does every later command.
std::unique_ptr<IConnection> CreateConnection(ConnectionType type, std::stop_token stop = {});

/// The name of a Creatures 1/2 game in messages; "Creatures 1 or 2" for any number but 1 and 2.
const char* GameLabel(int game);

} // namespace CreatureConnection
