#pragma once

#include <cstdint>
#include <filesystem>
#include <set>
#include <sys/types.h>
#include <unistd.h>
#include <vector>

/// What the system knows about the sockets on which programs of this computer take connections.
namespace CreatureConnection {

struct ListeningSocket
{
    int port = 0;
    std::uint64_t inode = 0; ///< tells it from every other socket, even from later ones on its port; never 0
    uid_t user = 0;
};

/// The listening sockets in a kernel table such as /proc/net/tcp. None when there is no such table.
std::vector<ListeningSocket> ReadSocketTable(const std::filesystem::path& table);

/// The port on which one of these sockets listens, from such a table; 0 for none.
int ListeningPortFromTable(const std::filesystem::path& table, const std::set<std::uint64_t>& inodes);

/// Who gets what is sent to a port of this computer.
struct Listener
{
    enum State
    {
        Unknown, ///< the system doesn't tell
        Nobody,
        Somebody,
    };

    State state = Unknown;
    std::uint64_t inode = 0; ///< of the socket; 0 unless there is somebody
    uid_t user = 0;

    bool IsThisUser() const { return state == Somebody && user == geteuid(); }
    bool IsAnotherUser() const { return state == Somebody && user != geteuid(); }
};

/// Asks the system, which takes no time worth mentioning.
Listener FindListener(int port);

} // namespace CreatureConnection
