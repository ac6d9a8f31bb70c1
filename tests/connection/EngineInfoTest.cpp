#include "connection/EngineInfo.h"

#include "connection/EngineTarget.h"
#include "support/Mutations.h"
#include "support/PrivateHome.h"
#include "support/StandInGame.h"
#include "support/StandInProcess.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace CreatureConnection;
namespace fs = std::filesystem;

namespace {

constexpr const char* kTableHeading = "  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt\n";

std::string SocketLine(const std::string& local, const std::string& state, int inode)
{
    return "   0: " + local + " 00000000:0000 " + state + " 00000000:00000000 00:00000000 00000000  1000        0 " +
           std::to_string(inode) + " 1 0000000000000000 100 0 0 10 0\n";
}

/// Processes as the kernel shows them, and the folders that they run in.
class ProcessesTest : public testing::Test
{
protected:
    /// A process of this program, in a folder that has this machine.cfg.
    void Run(int pid, const std::string& program, const std::string& directory, const std::string& machineCfg)
    {
        const fs::path process = folder.Path() / "proc" / std::to_string(pid);
        fs::create_directories(process / "fd");
        fs::create_directories(folder.Path() / directory);
        fs::create_symlink(program, process / "exe");
        fs::create_symlink(folder.Path() / directory, process / "cwd");
        fs::create_symlink("socket:[" + std::to_string(1000 + pid) + "]", process / "fd/5");
        if (!machineCfg.empty())
            folder.Write(directory + "/machine.cfg", machineCfg);
    }

    TemporaryFolder folder;
};

TEST_F(ProcessesTest, ListsTheRunningCopies)
{
    folder.Write("proc/net/tcp",
                 kTableHeading + SocketLine("0100007F:4E21", "01", 1001) + SocketLine("0100007F:4E22", "0A", 1001));
    folder.Write("proc/net/tcp6", kTableHeading + SocketLine("00000000000000000000000000000000:4E23", "0A", 1002));
    Run(1, "/opt/game/DockingStation", "b", "\"Game Name\" \"Docking Station\"\n\"Main Directory\" \"Data/../Main\"");
    Run(2, "/opt/game/lc2e", "a", "\"Game Name\" \"Docking Station\"");
    Run(3, "/opt/game/engine", "village", "\"Game Name\" \"Creatures Village\"\n\"Main Directory\" \".\"");
    Run(4, "/opt/game/engine", "lost", "\"Game Name\" \"Lost\"\n\"Main Directory\" \"Main\"");
    Run(5, "/opt/game/engine", "nowhere", "\"Game Name\" \"Nowhere\"");
    Run(6, "/opt/game/lc2e (deleted)", "c", "\"Game Name\" \"Replaced\"");
    Run(7, "/bin/sh", "c", "");
    Run(8, "/opt/game/lc2e", "unconfigured", "");
    folder.Write("village/port", " 20009\n");

    const std::vector<EngineInstance> engines = EngineInfo::EnumerateEngines(folder.Path() / "proc");
    ASSERT_EQ(engines.size(), 5u);
    const int pids[] = {3, 2, 1, 4, 5}, ports[] = {20009, 20003, 20002, 0, 0};
    for (std::size_t i = 0; i < engines.size(); ++i) {
        EXPECT_EQ(engines[i].pid, static_cast<std::uint64_t>(pids[i]));
        EXPECT_EQ(engines[i].port, ports[i]);
        EXPECT_EQ(engines[i].available, ports[i] != 0);
        EXPECT_EQ(engines[i].unavailableReason.empty(), ports[i] != 0);
    }
    EXPECT_EQ(engines[2].name, "Docking Station");
    EXPECT_EQ(engines[2].directory, fs::canonical(folder.Path() / "b"));
    EXPECT_EQ(engines[2].machineCfgPath, engines[2].directory / "machine.cfg");
    EXPECT_EQ(engines[2].mainDirectory, engines[2].directory / "Main");
    const std::string reason = "Could not determine this copy's CAOS port (it has no listening socket and no readable "
                               "\"port\" file in ";
    EXPECT_EQ(engines[3].unavailableReason, reason + engines[3].mainDirectory.string() + ").");
    EXPECT_EQ(engines[4].unavailableReason, reason + "its main directory).");
}

TEST_F(ProcessesTest, APortFileDoesNotCountOnceAnotherProgramHasThePort)
{
    folder.Write("proc/net/tcp", kTableHeading + SocketLine("0100007F:4E21", "0A", 1001));
    Run(1, "/opt/game/lc2e", "a", "\"Game Name\" \"Docking Station\"");
    Run(2, "/opt/game/lc2e", "b", "\"Game Name\" \"Starting\"\n\"Main Directory\" \".\"");
    Run(3, "/opt/game/lc2e", "c", "\"Game Name\" \"Starting without a socket\"\n\"Main Directory\" \".\"");
    fs::remove(folder.Path() / "proc/3/fd/5");
    fs::create_symlink("/dev/null", folder.Path() / "proc/3/fd/0");
    for (const char* file : {"b/port", "c/port"})
        folder.Write(file, "20001");
    const std::vector<EngineInstance> engines = EngineInfo::EnumerateEngines(folder.Path() / "proc");
    ASSERT_EQ(engines.size(), 3u);
    EXPECT_EQ(engines[0].port, 20001);
    EXPECT_FALSE(engines[1].available);
    EXPECT_FALSE(engines[2].available);
}

TEST_F(ProcessesTest, LeavesOutTheGamesOfOtherUsers)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can play another user";
    constexpr uid_t somebody = 12345;
    Run(1, "/opt/game/lc2e", "a", "\"Game Name\" \"Docking Station\"");
    ASSERT_EQ(EngineInfo::EnumerateEngines(folder.Path() / "proc").size(), 1u);
    ASSERT_EQ(chown((folder.Path() / "proc/1").c_str(), somebody, somebody), 0);
    EXPECT_TRUE(EngineInfo::EnumerateEngines(folder.Path() / "proc").empty());
}

TEST(RunningCopies, AreToldApartByFolderAndNameThenByPort)
{
    const auto copy = [](const char* name, const char* directory, int port, bool sharesItsFolder = false) {
        EngineInstance instance;
        instance.name = name;
        instance.directory = directory;
        instance.port = port;
        instance.sharesItsFolder = sharesItsFolder;
        return instance;
    };
    const EngineInstance chosen = copy("Docking Station", "/ds", 20001);
    EXPECT_TRUE(IsSameCopy(chosen, copy("Docking Station", "/ds", 20005)));
    EXPECT_FALSE(IsSameCopy(chosen, copy("Docking Station", "/other", 20001)));
    EXPECT_FALSE(IsSameCopy(chosen, copy("Creatures Village", "/ds", 20001)));
    EXPECT_FALSE(IsSameCopy(chosen, copy("Docking Station", "/ds", 20005, true)));
    EXPECT_TRUE(IsSameCopy(chosen, copy("Docking Station", "/ds", 20001, true)));
    EXPECT_FALSE(IsSameCopy(copy("", "", 20001), copy("", "", 20005)));
    EXPECT_FALSE(IsSameCopy(chosen, std::nullopt));
    EXPECT_TRUE(IsSameCopy(std::nullopt, std::nullopt));
}

TEST(RunningCopies, CountAsEndedUnlessNobodyCanTell)
{
    const StandInGame unseen(GameVersion::Creatures3);
    EngineInstance copy;
    copy.name = "Docking Station";
    copy.directory = "/ds";
    copy.port = unseen.Port();
    EXPECT_TRUE(FindCopy({}, copy)); // a game that runs where its process can't be seen

    EngineInstance other = copy;
    other.directory = "/other";
    EXPECT_FALSE(FindCopy({other}, copy));
    EngineInstance seen = copy;
    seen.pid = 1;
    EXPECT_FALSE(FindCopy({}, seen));
    EngineInstance silent = copy;
    silent.port = 1;
    EXPECT_FALSE(FindCopy({}, silent));
}

TEST_F(ProcessesTest, SurvivesDamagedSocketTables)
{
    const std::string line = SocketLine("0100007F:4E21", "0A", 1001);
    ReadMutations(
        {kTableHeading + line + line},
        [this](std::string_view table) {
            const int port = ListeningPortFromTable(folder.Write("tcp", table), {1001});
            EXPECT_GE(port, 0);
            EXPECT_LE(port, 65535);
        },
        200);
}

TEST_F(ProcessesTest, NamesTheGameOfAMachineConfig)
{
    struct Case
    {
        const char* text;
        const char* name;
    };
    const Case cases[] = {
        {"\"Game Name\" \"My World\"\n\"Main Directory\" \"Creatures 3\"", "My World"},
        {"\"Game Name\" \"\"\n\"Main Directory\" \"/g/Creatures Adventures/\"", "Creatures Village"},
        {"\"Main Directory\" \".\"\n\"Game Directory\" C:\\Sea Monkeys \r\n", "Sea-Monkeys"},
        {"\"Main Directory\" \"docking station\"", "Creatures Evolution Engine"},
        {"", "Creatures Evolution Engine"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(EngineInfo::GetGameName(folder.Write("machine.cfg", c.text)), c.name) << c.text;
    EXPECT_EQ(EngineInfo::GetGameName(folder.Path() / "missing"), "Creatures Evolution Engine");
}

TEST_F(ProcessesTest, FindsTheDirectoriesOfAMachineConfig)
{
    const fs::path file = folder.Write("machine.cfg", "\"Relative\" \"Data/../Main\"\n\"Absolute\" \"/g//Main\"\n"
                                                      "\"Windows\" \"C:\\Games\"\n\"Empty\" \"\"\n");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Relative", file), folder.Path() / "Main");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Absolute", file), "/g/Main");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Windows", file), "C:\\Games");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Empty", file), "");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Missing", file), "");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Relative", folder.Path() / "missing"), "");
}

TEST(MachineConfig, SurvivesDamagedFiles)
{
    ReadMutations({"\"Game Name\" \"Docking Station\"\r\n\"Main Directory\" .  \n\"Only a key\"\nA comment\n"},
                  [](std::string_view text) {
                      for (const auto& [key, value] : ParseMachineConfig(text)) {
                          EXPECT_EQ(key.find_first_of("\"\n"), std::string::npos);
                          EXPECT_EQ(value.find('\n'), std::string::npos);
                      }
                  });
}

class UserPortTest : public testing::Test
{
protected:
    void WritePort(const std::string& text) { home.Write(".creaturesengine/port", text); }

    PrivateHome home;
};

TEST_F(UserPortTest, ReadsThePortFile)
{
    EXPECT_EQ(EngineInfo::GetEnginePort(), 20001);
    const std::pair<const char*, int> cases[] = {{"  30000\n", 30000}, {"123abc", 123},        {"65535", 65535},
                                                 {"0", 20001},         {"65536", 20001},       {"-5", 20001},
                                                 {"abc", 20001},       {"99999999999", 20001}, {"", 20001}};
    for (const auto& [text, port] : cases) {
        WritePort(text);
        EXPECT_EQ(EngineInfo::GetEnginePort(), port) << text;
    }
    WritePort("30000");
    EXPECT_EQ(CreateConnection(ConnectionType::Default)->GetConfig().port, 30000);
    EXPECT_EQ(CreateConnection(ConnectionType::C1C2Socket)->GetConfig().port, 20001);
    home.Set("HOME", nullptr);
    EXPECT_EQ(EngineInfo::GetEnginePort(), 20001);
}

TEST_F(UserPortTest, FallsBackToTheCopyOnTheUsersPort)
{
    const TemporaryFolder first, second;
    const StandInProcess other(GameVersion::CreaturesVillage, first.Path());
    const StandInProcess own(GameVersion::SeaMonkeys, second.Path());
    ASSERT_NE(own.Port(), 0);
    WritePort(std::to_string(own.Port()));
    EngineInfo::EnumerateEngines(); // What the previous test found counts for another second.

    EXPECT_EQ(EngineInfo::GetEnginePath(), fs::canonical(second.Path()));
    EXPECT_EQ(EngineInfo::GetGameName({}), "Sea-Monkeys");
    EXPECT_EQ(EngineInfo::GetGameDirectory("Images Directory", {}), fs::canonical(second.Path()) / "Images");
}

TEST(EngineTarget, SendsConnectionsToTheChosenCopy)
{
    ConnectionConfig config;
    EngineTarget::ApplyTo(config);
    EXPECT_TRUE(config.nameIsDefault);
    EXPECT_FALSE(EngineTarget::Current());
    EXPECT_EQ(EngineTarget::MachineCfgPath(), "");

    EngineInstance copy;
    copy.name = "My World";
    copy.machineCfgPath = "/g/machine.cfg";
    EngineTarget::Select(copy);
    EngineTarget::ApplyTo(config);
    EXPECT_EQ(config.gameName, "My World");
    EXPECT_FALSE(config.nameIsDefault);
    EXPECT_EQ(config.port, 20001);
    EXPECT_FALSE(config.fixedPort); // it isn't running

    copy.port = 20005;
    EngineTarget::Select(copy);
    EngineTarget::ApplyTo(config);
    EXPECT_EQ(config.port, 20005);
    EXPECT_TRUE(config.fixedPort);
    EXPECT_EQ(EngineTarget::MachineCfgPath(), "/g/machine.cfg");
    EXPECT_TRUE(IsSameCopy(EngineTarget::Current(), copy));

    EngineTarget::Clear();
    EXPECT_FALSE(EngineTarget::Current());
}

} // namespace
