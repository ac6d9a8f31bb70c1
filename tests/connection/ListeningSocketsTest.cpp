#include "connection/ListeningSockets.h"

#include "support/StandInGame.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>
#include <linux/netlink.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace CreatureConnection;

namespace {

/// Whether the kernel lacks its module for questions about sockets.
bool isModuleMissing = false;

bool AsksAboutSockets(int socket)
{
    int family = 0;
    socklen_t size = sizeof family;
    return getsockopt(socket, SOL_SOCKET, SO_DOMAIN, &family, &size) == 0 && family == AF_NETLINK;
}

TEST(ListeningSockets, AreFoundWithoutTheModuleForIt)
{
    constexpr uid_t kSomebody = 12345;
    const uid_t user = geteuid();
    const bool isSomebodyElse = user == 0 && seteuid(kSomebody) == 0; // Only root can be, and not in every container.
    const StandInGame game(GameVersion::Creatures3);
    ASSERT_TRUE(!isSomebodyElse || seteuid(user) == 0);

    for (const int port : {game.Port(), 1}) {
        isModuleMissing = false;
        const Listener known = FindListener(port);
        isModuleMissing = true;
        const Listener found = FindListener(port);
        EXPECT_EQ(found.state, port == 1 ? Listener::Nobody : Listener::Somebody);
        EXPECT_EQ(found.inode, known.inode);
        EXPECT_EQ(found.user, known.user);
    }
    isModuleMissing = false;
}

} // namespace

/// Takes the place of the system's `recv` in this program.
extern "C" ssize_t ReceiveFromKernel(int socket, void* data, std::size_t size, int flags) asm("recv");
ssize_t ReceiveFromKernel(int socket, void* data, std::size_t size, int flags)
{
    const ssize_t received = recvfrom(socket, data, size, flags, nullptr, nullptr);
    if (!isModuleMissing || !AsksAboutSockets(socket))
        return received;
    struct Answer
    {
        nlmsghdr header = {};
        nlmsgerr error = {};
    };
    Answer nobody;
    nobody.header.nlmsg_len = sizeof nobody;
    nobody.header.nlmsg_type = NLMSG_ERROR;
    nobody.error.error = -ENOENT;
    std::memcpy(data, &nobody, sizeof nobody);
    return sizeof nobody;
}
