#include "core/CrashHandler.h"

#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>
#include <functional>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// Uses up all of the stack.
int Recurse(volatile char* above)
{
    volatile char here[4096];
    here[0] = *above;
    return here[0] == 'x' ? 0 : Recurse(here) + here[0];
}

} // namespace

struct CrashHandlerTest : testing::Test
{
    CrashHandlerTest()
    {
        home.Write("bin/zenity",
                   "#!/bin/sh\nexec 2>/dev/null\nfor argument; do echo \"<$argument>\"; done >\"$HOME/part\"\n"
                   "mv \"$HOME/part\" \"$HOME/message\"\n");
        std::filesystem::permissions(home.Path() / "bin/zenity", std::filesystem::perms::all);
        home.Set("PATH", ((home.Path() / "bin").string() + ":/usr/bin:/bin").c_str());
    }

    /// Lets a process of its own die, and gives the signal that ended it.
    int Crash(const std::function<void()>& action)
    {
        child = fork();
        if (child == 0) {
            CrashHandler::Initialize("Velk & Co", "1.2.3");
            action();
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    }

    PrivateHome home;
    pid_t child = 0;
    const char* const report = ".local/state/Velk/Velk & Co_crash.txt";
};

TEST_F(CrashHandlerTest, LeavesAReportAndSaysSo)
{
    EXPECT_EQ(Crash([] { abort(); }), SIGABRT);
    EXPECT_THAT(home.Read(report), StartsWith("=== Velk & Co Crash Report ===\nVersion: 1.2.3\n\n"
                                              "Signal: 6 - SIGABRT (Abort)\nFault Address: 0x"));
    EXPECT_THAT(home.Read(report), HasSubstr("\n=== End of Report ===\nPlease report this to: "));

    for (int i = 0; i < 3000 && home.Read("message").empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_THAT(home.Read("message"), HasSubstr("<--no-markup>"));
    EXPECT_THAT(home.Read("message"), HasSubstr("Crash report saved to:\n\n" + (home.Path() / report).string()));
}

TEST_F(CrashHandlerTest, ReportsAnOverflowOnEveryThread)
{
    const auto overflow = [] {
        volatile char start = 0;
        Recurse(&start);
    };
    EXPECT_EQ(Crash(overflow), SIGSEGV);
    EXPECT_THAT(home.Read(report), HasSubstr("Signal: 11 - SIGSEGV (Segmentation fault)"));
    std::filesystem::remove(home.Path() / report);
    EXPECT_EQ(Crash([&] {
                  std::thread([&] {
                      const CrashHandler::ThreadStack stack;
                      overflow();
                  }).join();
              }),
              SIGSEGV);
    EXPECT_THAT(home.Read(report), HasSubstr("Signal: 11 - SIGSEGV (Segmentation fault)"));
}

TEST_F(CrashHandlerTest, DoesNotWriteThroughALink)
{
    home.Write("precious", "text");
    std::filesystem::create_directories(home.Path() / ".local/state/Velk");
    std::filesystem::create_symlink(home.Path() / "precious", home.Path() / report);
    EXPECT_EQ(Crash([] { raise(SIGFPE); }), SIGFPE);
    EXPECT_EQ(home.Read("precious"), "text");
    EXPECT_TRUE(std::filesystem::remove("/tmp/Velk & Co_crash_" + std::to_string(child) + ".txt"));
}

TEST_F(CrashHandlerTest, CollectsTheReportOfAnEarlierVersion)
{
    home.Write("Velk & Co_crash.txt", "earlier");
    EXPECT_EQ(Crash([] {}), 0);
    EXPECT_EQ(home.Read(report), "earlier");
    EXPECT_EQ(home.Read("Velk & Co_crash.txt"), "");
}
