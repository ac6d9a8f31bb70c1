#include "connection/AsyncGameExecutor.h"

#include "connection/EngineTarget.h"
#include "connection/GameConnection.h"
#include "support/PrivateHome.h"
#include "support/StandInGame.h"
#include "support/StandInProcess.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <optional>

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

constexpr std::chrono::seconds kLongEnough(60);

/// Plays the GUI thread: keeps what is posted, and runs it when the test says so.
class EventQueue
{
public:
    void Post(std::function<void()> call)
    {
        const std::lock_guard held(m_lock);
        m_calls.push_back(std::move(call));
        m_posted.notify_one();
    }

    /// Runs what is posted until so many calls have run. False when they don't come.
    bool Run(std::size_t count)
    {
        for (; count > 0; --count) {
            std::unique_lock held(m_lock);
            if (!m_posted.wait_for(held, kLongEnough, [this] { return !m_calls.empty(); }))
                return false;
            const std::function<void()> call = std::move(m_calls.front());
            m_calls.pop_front();
            held.unlock();
            call();
        }
        return true;
    }

    bool IsEmpty()
    {
        const std::lock_guard held(m_lock);
        return m_calls.empty();
    }

private:
    std::mutex m_lock;
    std::condition_variable m_posted;
    std::deque<std::function<void()>> m_calls;
};

class AsyncGameExecutorTest : public testing::Test
{
protected:
    AsyncGameExecutorTest()
    {
        Choose(standIn);
        executor->ConfigureForGame(GameVersion::Creatures3);
    }
    ~AsyncGameExecutorTest() { EngineTarget::Clear(); }

    static void Choose(const StandInGame& game)
    {
        CreatureConnection::EngineInstance copy;
        copy.port = game.Port();
        EngineTarget::Select(copy);
    }

    /// Notes the result of a request as one text.
    AsyncGameExecutor::Callback Note()
    {
        return [this](bool ok, const std::string& reply, int errorCode) {
            results.push_back((ok ? "ok " : "failed ") + std::to_string(errorCode) + ' ' + reply);
        };
    }

    /// Waits until the game has received a script and keeps it.
    void WaitForRequest(const StandInGame& game, const std::string& script)
    {
        const auto end = std::chrono::steady_clock::now() + kLongEnough;
        while (!testing::Value(game.Scripts(), testing::Contains(script)) && std::chrono::steady_clock::now() < end)
            std::this_thread::yield();
    }

    PrivateHome home;
    StandInGame standIn{GameVersion::Creatures3};
    EventQueue events;
    std::unique_ptr<AsyncGameExecutor> executor =
        std::make_unique<AsyncGameExecutor>([this](auto call) { events.Post(std::move(call)); });
    std::vector<std::string> results;
};

} // namespace

TEST_F(AsyncGameExecutorTest, AnswersAThousandRequestsInOrder)
{
    std::vector<std::string> expected;
    for (int i = 0; i < 1000; ++i) {
        executor->Execute("outv " + std::to_string(i), Note());
        expected.push_back("ok 0 " + std::to_string(i));
    }
    ASSERT_TRUE(events.Run(1000));
    EXPECT_EQ(results, expected);
}

TEST_F(AsyncGameExecutorTest, WithdrawsRequestsWhenTheGameChanges)
{
    standIn.Answer("outv 1", "one");
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(1)); // connected
    standIn.Misbehave(Mishap::Delay, 1);
    executor->Execute("outv 2", Note());
    WaitForRequest(standIn, "outv 2");
    executor->Execute("outv 3", Note());
    executor->Execute("outv 4", {});
    executor->ConfigureForGame(GameVersion::Creatures3);
    executor->Execute("outv 5", Note());
    ASSERT_TRUE(events.Run(3));
    EXPECT_THAT(results, ElementsAre("ok 0 one", "failed -1 ", "failed -1 ", "ok 0 5"));
    EXPECT_THAT(standIn.Scripts(), Each(testing::AllOf(testing::Ne("outv 3"), testing::Ne("outv 4"))));
}

TEST_F(AsyncGameExecutorTest, NeverSendsToAnotherCopyThanTheOneChosen)
{
    StandInGame other(GameVersion::Creatures3);
    standIn.Misbehave(Mishap::Delay);
    executor->Execute("outv 1", Note());
    WaitForRequest(standIn, "outs \"test\""); // the first request is under way
    executor->Execute("outv 2", Note());
    Choose(other);
    executor->Execute("outv 3", Note());
    ASSERT_TRUE(events.Run(3));
    EXPECT_THAT(results, ElementsAre("ok 0 1", "failed -1 ", "ok 0 3"));
    EXPECT_THAT(other.Scripts(), ElementsAre("outs \"test\"", "outv 3"));
}

TEST_F(AsyncGameExecutorTest, KeepsToItsCopyWhenAnotherTakesThePort)
{
    constexpr GameVersion version = GameVersion::Creatures3;
    std::optional<StandInProcess> chosen(std::in_place, version, home.Path() / "chosen");
    const int port = chosen->Port();
    EngineTarget::Select(CreatureConnection::EngineInfo::EnumerateEngines().at(0));
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(1));

    chosen.reset();
    const StandInProcess other(version, home.Path() / "other", port);
    ASSERT_EQ(other.Port(), port);
    executor->Execute("outv 2", Note());
    ASSERT_TRUE(events.Run(1));
    chosen.emplace(version, home.Path() / "chosen");
    // At its new port it could also be a second copy from the same folder: only what is asked for afterwards goes
    // there.
    executor->Execute("outv 3", Note());
    ASSERT_TRUE(events.Run(1));
    executor->Execute("outv 4", Note());
    ASSERT_TRUE(events.Run(1));
    EXPECT_THAT(results, ElementsAre("ok 0 1", "failed 0 ", "failed 0 ", "ok 0 4"));
}

TEST_F(AsyncGameExecutorTest, NothingThatWaitedForACopyReachesASecondOneFromItsFolder)
{
    constexpr GameVersion version = GameVersion::Creatures3;
    std::optional<StandInProcess> chosen(std::in_place, version, home.Path() / "game");
    EngineTarget::Select(CreatureConnection::EngineInfo::EnumerateEngines().at(0));
    std::promise<void> answered, ended;
    AsyncGameExecutor busy([&, isFirst = true](auto call) mutable {
        if (std::exchange(isFirst, false)) {
            answered.set_value();
            ended.get_future().wait(); // and the others with it
        }
        events.Post(std::move(call));
    });
    busy.ConfigureForGame(version);
    for (const char* script : {"outv 1", "outv 2", "outv 3", "outv 4"})
        busy.Execute(script, Note());
    answered.get_future().wait();
    const StandInProcess second(version, home.Path() / "game");
    chosen.reset();
    ended.set_value();
    ASSERT_TRUE(events.Run(4));
    EXPECT_THAT(results, ElementsAre("ok 0 1", "failed 0 ", "failed 0 ", "failed 0 "));
    busy.Execute("outv 5", Note());
    ASSERT_TRUE(events.Run(1));
    EXPECT_EQ(results.back(), "ok 0 5");
}

TEST_F(AsyncGameExecutorTest, FailsWithoutAGame)
{
    executor->Disconnect();
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(1));
    EXPECT_THAT(results, ElementsAre("failed 0 "));
    EXPECT_THAT(standIn.Scripts(), IsEmpty());
}

TEST_F(AsyncGameExecutorTest, FetchesAndListsScripts)
{
    const auto noteNumbers = [this](bool ok, const std::vector<int>& numbers) {
        results.push_back((ok ? "ok " : "failed ") + testing::PrintToString(numbers));
    };
    const auto noteSource = [this](bool ok, const std::string& source) {
        results.push_back((ok ? "ok " : "failed ") + source);
    };
    executor->GetEventsAsync(2, 15, 1000, noteNumbers);
    executor->GetSpeciesAsync(2, 15, noteNumbers);
    executor->GetScriptAsync(3, 1, 2, 1, noteSource);
    ASSERT_TRUE(events.Run(3));
    standIn.Misbehave(Mishap::Refuse);
    executor->GetEventsAsync(2, 15, 1000, noteNumbers);
    executor->GetScriptAsync(3, 1, 2, 1, noteSource);
    executor->GetScriptAsync(3, 1, 2, 1, {});
    ASSERT_TRUE(events.Run(3));
    EXPECT_THAT(results, ElementsAre("ok { 9, 10 }", "ok { 1000 }", "ok setv va01 3", "failed {}", "failed "));
}

TEST_F(AsyncGameExecutorTest, EndsAtOnceInTheMiddleOfItsWork)
{
    standIn.Misbehave(Mishap::Silence);
    for (int i = 0; i < 1000; ++i)
        executor->Execute("outv 1", Note());
    WaitForRequest(standIn, "outs \"test\"");
    executor.reset();
    EXPECT_THAT(standIn.Scripts(), SizeIs(1)) << "it went on trying to reach the game";
    ASSERT_TRUE(events.Run(1));
    EXPECT_THAT(results, ElementsAre("failed -1 "));
    EXPECT_TRUE(events.IsEmpty()) << "requests that wait are dropped without a call";
}

TEST_F(AsyncGameExecutorTest, AGameThatHasFallenSilentIsAskedOnceForAllThatWait)
{
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(1));
    standIn.Misbehave(Mishap::Silence);
    for (const char* script : {"outv 2", "outv 3", "outv 4", "outv 5"})
        executor->Execute(script, Note());
    ASSERT_TRUE(events.Run(4));
    EXPECT_THAT(results, ElementsAre("ok 0 1", "failed 0 ", "failed 0 ", "failed 0 ", "failed 0 "));
    EXPECT_THAT(standIn.Scripts(), ElementsAre("outs \"test\"", "outv 1", "outv 2", "outs \"test\""));
    standIn.Misbehave(Mishap::None);
    executor->Execute("outv 6", Note());
    ASSERT_TRUE(events.Run(1));
    EXPECT_EQ(results.back(), "ok 0 6");
}

TEST_F(AsyncGameExecutorTest, SaysLastWordsInTheirTurn)
{
    executor->KeepLastWords("driving", {"outv 0"});
    executor->KeepLastWords("driving", {"dbg: tack null", "dbg: play"});
    executor->KeepLastWords("tags", {"dbg: ctag 0"});
    executor->Execute("dbg: paws", Note());
    executor->SayLastWords("driving");
    executor->SayLastWords("driving");
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(2));
    EXPECT_THAT(standIn.Scripts(), ElementsAre("outs \"test\"", "dbg: paws", "dbg: tack null", "dbg: play", "outv 1"));
}

TEST_F(AsyncGameExecutorTest, SaysLastWordsToTheCopyThatTheyWereMeantFor)
{
    StandInGame other(GameVersion::Creatures3);
    standIn.Misbehave(Mishap::Delay);
    executor->KeepLastWords("driving", {"dbg: play"});
    executor->Execute("dbg: paws", Note());
    WaitForRequest(standIn, "outs \"test\""); // the game is about to be paused
    executor->Execute("dbg: tock", Note());
    Choose(other);
    executor->ConfigureForGame(GameVersion::Creatures3);
    executor->ConfigureForGame(GameVersion::Creatures3); // Connecting takes several steps.
    executor->Execute("outv 1", Note());
    ASSERT_TRUE(events.Run(3));
    EXPECT_THAT(results, ElementsAre("failed -1 ", "failed -1 ", "ok 0 1"));
    EXPECT_THAT(standIn.Scripts(), ElementsAre("outs \"test\"", "dbg: paws", "dbg: play"));
    EXPECT_THAT(other.Scripts(), ElementsAre("outs \"test\"", "outv 1"));
}

TEST_F(AsyncGameExecutorTest, LeavesNoGameFrozenWhenTheProgramEnds)
{
    // A game that doesn't answer still carries out what it has received.
    for (const Mishap mishap : {Mishap::None, Mishap::Silence}) {
        executor = std::make_unique<AsyncGameExecutor>([this](auto call) { events.Post(std::move(call)); });
        executor->ConfigureForGame(GameVersion::Creatures3);
        standIn.Misbehave(mishap, -1, "dbg:");
        standIn.ForgetRequests();
        executor->KeepLastWords("driving", {"dbg: tack null", "dbg: play"});
        executor->Execute("dbg: paws", {});
        WaitForRequest(standIn, "dbg: paws");
        executor.reset();
        WaitForRequest(standIn, "dbg: play");
        standIn.WithWorld([](const StandInWorld& world) { EXPECT_FALSE(world.paused); });
    }
}

TEST_F(AsyncGameExecutorTest, SaysNoLastWordsToAGameThatHasTakenThePort)
{
    constexpr GameVersion version = GameVersion::Creatures3;
    std::optional<StandInProcess> former(std::in_place, version, home.Path() / "former");
    const int port = former->Port();
    EngineTarget::Select(CreatureConnection::EngineInfo::EnumerateEngines().at(0));
    executor->KeepLastWords("driving", {"dbg: play"});
    former.reset();
    StandInGame other(version, port);
    ASSERT_EQ(other.Port(), port);
    executor.reset();
    EXPECT_THAT(other.Scripts(), IsEmpty());
}

TEST_F(AsyncGameExecutorTest, SaysLastWordsToCreatures2)
{
    StandInGame older(GameVersion::Creatures2);
    GameConnection connection;
    ASSERT_TRUE(connection.ConnectToGame(GameVersion::Creatures2));
    EngineTarget::SetConnected(GameVersion::Creatures2, connection.GetCopy());
    executor->ConfigureForGame(GameVersion::Creatures2);
    older.ForgetRequests();
    executor->KeepLastWords("driving", {"dbg: play"});
    executor.reset();
    EngineTarget::SetConnected(GameVersion::Unknown, {});
    EXPECT_THAT(older.Scripts(), ElementsAre("dbg: play"));
}

TEST_F(AsyncGameExecutorTest, DestroysCallbacksWhereTheyRun)
{
    AsyncGameExecutor lingering([this](const std::function<void()>& call) {
        std::promise<void> ran;
        events.Post([&] {
            call();
            ran.set_value();
        });
        ran.get_future().wait(); // so that the worker's copy of the call is the last to go
    });
    std::thread::id destroyedOn;
    std::shared_ptr<void> token(&destroyedOn, [&](void*) { destroyedOn = std::this_thread::get_id(); });
    lingering.Execute("outv 1", [token = std::move(token)](bool, const std::string&, int) {});
    ASSERT_TRUE(events.Run(1));
    EXPECT_EQ(destroyedOn, std::this_thread::get_id());
}
