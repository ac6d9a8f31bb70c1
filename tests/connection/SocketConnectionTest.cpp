#include "connection/SocketConnection.h"

#include "connection/EngineInfo.h"
#include "connection/LoopbackClient.h"
#include "support/StandInGame.h"
#include "support/StandInProcess.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <future>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace CreatureConnection;

namespace {

/// Longer than any test may run: a wait that isn't cut off makes the test fail.
constexpr int kForever = 3'600'000;

/// A port of this computer that is taken. Nobody answers there: connections are refused, or else left waiting.
class DeafPort
{
public:
    explicit DeafPort(bool refuses) : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
    {
        m_address.sin_family = AF_INET;
        m_address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof m_address;
        bind(m_socket, reinterpret_cast<sockaddr*>(&m_address), size);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&m_address), &size);
        if (refuses)
            return;
        listen(m_socket, 0);
        m_client = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0); // takes the only place in the queue
        connect(m_client, reinterpret_cast<sockaddr*>(&m_address), size);
    }
    ~DeafPort()
    {
        close(m_socket);
        if (m_client >= 0)
            close(m_client);
    }
    DeafPort(const DeafPort&) = delete;
    DeafPort& operator=(const DeafPort&) = delete;

    int Port() const { return ntohs(m_address.sin_port); }

private:
    int m_socket;
    int m_client = -1;
    sockaddr_in m_address = {};
};

/// A transport that talks to this port only.
void UsePort(IConnection& connection, int port, int timeoutMs = kForever)
{
    ConnectionConfig config = connection.GetConfig();
    config.port = port;
    config.fixedPort = true;
    config.timeoutMs = timeoutMs;
    connection.SetConfig(config);
}

class SocketConnectionTest : public testing::Test
{
protected:
    SocketConnectionTest() { UsePort(connection, game.Port()); }

    bool Send(const std::string& script) { return connection.Execute(script, reply, errorCode); }

    StandInGame game{GameVersion::Creatures3};
    std::stop_source stop;
    SocketConnection connection{stop.get_token()};
    std::string reply;
    int errorCode = 7;
};

TEST_F(SocketConnectionTest, SendsTheScriptUnchangedAndReturnsTheReply)
{
    EXPECT_TRUE(Send("outs \"caf\xE9\""));
    EXPECT_EQ(reply, "caf\xE9");
    EXPECT_EQ(errorCode, 0);
    EXPECT_EQ(connection.GetInfo().lastReply, "caf\xE9");
    EXPECT_EQ(connection.GetLastResultSize(), 4u);
    EXPECT_EQ(connection.GetInfo().state, ConnectionState::Disconnected);

    ConnectionConfig config = connection.GetConfig();
    config.executePrefix = true;
    connection.SetConfig(config);
    EXPECT_TRUE(Send("outs \"b\""));
    EXPECT_EQ(game.Requests(), (std::vector<std::string>{"outs \"caf\xE9\"\nrscr", "execute\nouts \"b\"\nrscr"}));
}

TEST_F(SocketConnectionTest, CarriesLargeScriptsAndReplies)
{
    const std::string printed(10 * 1024 * 1024, 'p');
    const std::string script = "outs \"\"\n" + std::string(1024 * 1024, '*');
    game.Answer("outs", printed);
    EXPECT_TRUE(Send(script));
    EXPECT_TRUE(reply == printed);
    EXPECT_TRUE(game.Scripts().at(0) == script);
}

TEST_F(SocketConnectionTest, TellsABrokenExchangeFromAnEmptyReply)
{
    struct Case
    {
        Mishap mishap;
        int timeoutMs;
        bool succeeds;
        const char* reply;
    };
    const Case cases[] = {
        {Mishap::CloseUnanswered, kForever, true, ""},
        {Mishap::TrailingNul, kForever, true, "test"},
        {Mishap::Delay, kForever, true, "test"},
        {Mishap::CutShort, kForever, true, "te"}, // Nothing tells it from a reply that is as short.
        {Mishap::Silence, 100, false, ""},
        {Mishap::Trickle, 100, false, nullptr}, // some of it
        {Mishap::Vanish, kForever, false, ""},
        {Mishap::BreakOff, kForever, false, "te"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.mishap));
        errorCode = 7;
        StandInGame ill(GameVersion::Creatures3);
        UsePort(connection, ill.Port(), c.timeoutMs);
        ill.Misbehave(c.mishap, 1);
        EXPECT_EQ(Send("outs \"test\""), c.succeeds);
        EXPECT_EQ(connection.GetInfo().lastError, c.succeeds ? "" : "Failed to receive response from engine");
        EXPECT_EQ(connection.GetInfo().state, ConnectionState::Disconnected);
        EXPECT_EQ(errorCode, c.succeeds ? 0 : 7);
        if (c.reply) {
            EXPECT_EQ(reply, c.reply);
        }
    }
}

TEST_F(SocketConnectionTest, SendsNothingToWhoeverTakesThePort)
{
    ConnectionConfig config = connection.GetConfig();
    config.listener = FindListener(game.Port()).inode;
    connection.SetConfig(config);
    EXPECT_TRUE(Send("outs \"a\""));

    ++config.listener;
    connection.SetConfig(config);
    EXPECT_FALSE(Send("outs \"b\""));
    EXPECT_EQ(connection.GetInfo().lastError,
              "Another program or user has the game's port " + std::to_string(game.Port()));
    EXPECT_EQ(game.Scripts(), std::vector<std::string>{"outs \"a\""});
}

TEST_F(SocketConnectionTest, SendsNothingToAnotherUsersGame)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can be two users";
    constexpr uid_t somebody = 12345;
    ASSERT_EQ(seteuid(somebody), 0);
    const bool isSent = Send("outs \"a\"");
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_FALSE(isSent);
    EXPECT_TRUE(game.Requests().empty());
}

TEST_F(SocketConnectionTest, RefusesAReplyWithoutEnd)
{
    game.Answer("outs", std::string(LoopbackClient::kMaxReply + 1, 'x'));
    EXPECT_FALSE(Send("outs \"\""));
    EXPECT_EQ(connection.GetInfo().lastError, "Failed to receive response from engine");
}

TEST_F(SocketConnectionTest, SaysWhyItCannotConnect)
{
    const DeafPort refusing(true), waiting(false);
    const std::string refused = std::to_string(refusing.Port()), waited = std::to_string(waiting.Port());

    UsePort(connection, refusing.Port());
    EXPECT_FALSE(Send("outs \"\""));
    EXPECT_EQ(connection.GetInfo().lastError, "Failed to connect to Creatures engine on port " + refused);
    EXPECT_EQ(connection.GetInfo().state, ConnectionState::Error);

    ConnectionConfig config = connection.GetConfig();
    config.port = waiting.Port();
    config.connectTimeoutMs = 100;
    connection.SetConfig(config);
    EXPECT_FALSE(Send("outs \"\""));
    EXPECT_EQ(connection.GetInfo().lastError, "Timed out connecting to Creatures engine on port " + waited);
}

TEST_F(SocketConnectionTest, FollowsTheGameToAnotherPortUnlessItIsFixed)
{
    const TemporaryFolder folder;
    const DeafPort refusing(true);
    const StandInProcess running(GameVersion::Creatures3, folder.Path());
    ASSERT_NE(running.Port(), 0);

    UsePort(connection, refusing.Port());
    EXPECT_FALSE(Send("outs \"a\""));

    ConnectionConfig config = connection.GetConfig();
    config.fixedPort = false;
    connection.SetConfig(config);
    EXPECT_TRUE(Send("outs \"a\""));
    EXPECT_EQ(reply, "a");
    EXPECT_EQ(connection.GetConfig().port, running.Port());
    EXPECT_FALSE(connection.GetConfig().fixedPort);
}

TEST_F(SocketConnectionTest, StopsWaitingWhenAskedTo)
{
    game.Misbehave(Mishap::Silence);
    auto sent = std::async(std::launch::async, [this] { return Send("outs \"a\""); });
    while (game.Requests().empty())
        std::this_thread::yield();

    EXPECT_TRUE(connection.IsConnected());
    UsePort(connection, 1); // has no effect while a command runs
    EXPECT_EQ(connection.GetConfig().port, game.Port());

    stop.request_stop();
    EXPECT_FALSE(sent.get());
    EXPECT_FALSE(connection.ConnectWithRetry(3, kForever));
}

TEST_F(SocketConnectionTest, ProbesUntilTheGameAnswers)
{
    EXPECT_FALSE(connection.ConnectWithRetry(0, 1));
    EXPECT_TRUE(game.Requests().empty());

    UsePort(connection, game.Port(), 100);
    game.Misbehave(Mishap::Silence, 2);
    EXPECT_TRUE(connection.ConnectWithRetry(4, 1));
    EXPECT_EQ(game.Scripts(), std::vector<std::string>(3, "outs \"test\""));
}

TEST_F(SocketConnectionTest, TestsWithinASecond)
{
    EXPECT_TRUE(connection.TestConnection());
    game.Misbehave(Mishap::Silence);
    EXPECT_FALSE(connection.TestConnection()); // though a script may take for ever
    EXPECT_EQ(connection.GetConfig().timeoutMs, kForever);
}

} // namespace
