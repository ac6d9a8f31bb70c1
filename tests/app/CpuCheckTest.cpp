#include "core/ProcessRunner.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

using testing::HasSubstr;

/// Starts the program as if the processor were too old for it.
struct CpuCheckTest : testing::Test
{
    CpuCheckTest()
    {
        home.Set("CREATURES_CPUCHECK_FORCE_FAIL", "1");
        std::string path = ":"; // The empty part doesn't mean the current folder.
        path += (home.Path() / "bin").string();
        home.Set("PATH", path.c_str());
        home.Set("WAYLAND_DISPLAY", nullptr);
    }

    /// A program that notes its arguments and ends with the status.
    void Install(const std::string& name, int status)
    {
        std::string script = "#!/bin/sh\nexec 2>/dev/null\necho \"$0 $*\" >>\"$HOME/calls\"\nexit ";
        script += std::to_string(status);
        const std::filesystem::path program = home.Write("bin/" + name, script);
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    }

    ProcessResult Start() { return RunProcess({VELK_PROGRAM}); }

    PrivateHome home;
};

TEST_F(CpuCheckTest, ExplainsItselfWithoutADesktop)
{
    home.Set("DISPLAY", "");
    Install("zenity", 0);
    const ProcessResult result = Start();
    EXPECT_EQ(result.exitCode, 1);
    EXPECT_THAT(result.output, HasSubstr("Velk: This version of Velk needs a processor with AVX2"));
    EXPECT_EQ(home.Read("calls"), "");
}

TEST_F(CpuCheckTest, TriesOneDialogAfterTheOther)
{
    Install("zenity", 5);
    Install("xmessage", 1);
    EXPECT_EQ(Start().exitCode, 1);
    EXPECT_THAT(home.Read("calls"), HasSubstr("bin/zenity --question"));
    EXPECT_THAT(home.Read("calls"), HasSubstr("bin/xmessage -center"));
}

TEST_F(CpuCheckTest, OpensTheDownloadPage)
{
    Install("kdialog", 0);
    Install("xdg-open", 0);
    EXPECT_EQ(Start().exitCode, 1);
    for (int i = 0; i < 3000 && home.Read("calls").find("xdg-open https://") == std::string::npos; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_THAT(home.Read("calls"), HasSubstr("xdg-open https://"));
}
