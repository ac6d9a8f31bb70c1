#include "app/SingleInstance.h"

#include "core/FileDescriptor.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/snglinst.h>
#include <wx/utils.h>

#include <fcntl.h>
#include <future>
#include <thread>

using testing::ElementsAre;
using HandOver = SingleInstance::HandOver;

namespace {

class SingleInstanceTest : public testing::Test
{
protected:
    SingleInstanceTest()
    {
        for (const char* folder : {"run", "home", "data"})
            create_directory(home.Path() / folder);
    }

    SingleInstance MakeInstance() const { return SingleInstance(Folder("run"), Folder("home"), Folder("data")); }
    wxString Folder(const char* name) const { return (home.Path() / name).string(); }

    PrivateHome home;
    const std::string lockName = "Velk-" + wxGetUserId().utf8_string();
    std::vector<wxString> files;
    const SingleInstance::FileHandler onFile = [this](const wxString& file) { files.push_back(file); };
};

TEST_F(SingleInstanceTest, OneServesAtATime)
{
    home.Write("run/ipc.sock", "left by a crash");
    SingleInstance first = MakeInstance();
    SingleInstance second = MakeInstance();
    EXPECT_TRUE(first.Claim(onFile));
    EXPECT_FALSE(second.Claim(onFile));
    first.Release();
    EXPECT_TRUE(second.Claim(onFile));
}

TEST_F(SingleInstanceTest, TakesOverWhenTheOtherEndsWithoutAnAnswer)
{
    // It holds the lock and doesn't listen, as while it ends.
    FileDescriptor other(open(home.Write("run/" + lockName, "").c_str(), O_RDWR));
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    ASSERT_EQ(fcntl(other.Get(), F_OFD_SETLK, &lock), 0);
    SingleInstance instance = MakeInstance();
    EXPECT_FALSE(instance.Claim(onFile));
    const std::jthread end([&other] { other.Close(); });
    EXPECT_EQ(instance.Send({"a.cos"}, onFile), HandOver::Claimed);
}

TEST_F(SingleInstanceTest, GivesUpOnAProgramThatHangs)
{
    SingleInstance first = MakeInstance();
    ASSERT_TRUE(first.Claim(onFile)); // Its event loop stands still as long as this test waits.
    EXPECT_EQ(MakeInstance().Send({"a.cos"}, onFile, std::chrono::seconds(1)), HandOver::NoAnswer);
}

TEST_F(SingleInstanceTest, LeavesTheFilesToAProgramThatIsBusyWithTheFirst)
{
    SingleInstance first = MakeInstance();
    std::future<HandOver> answer;
    ASSERT_TRUE(first.Claim([&](const wxString& file) {
        files.push_back(file);
        answer.wait();
    }));
    answer = std::async(std::launch::async, [&] {
        return MakeInstance().Send({"a.cos", "b.cos"}, onFile, std::chrono::seconds(5));
    });
    EXPECT_TRUE(WaitUntil([&] { return files.size() == 2; }));
    EXPECT_EQ(answer.get(), HandOver::Done);
}

TEST_F(SingleInstanceTest, RespectsEarlierVersions)
{
    for (const char* folder : {"run", "home"}) {
        SingleInstance instance = MakeInstance();
        {
            const wxSingleInstanceChecker earlier(lockName, Folder(folder));
            ASSERT_FALSE(earlier.IsAnotherRunning());
            EXPECT_FALSE(instance.Claim(onFile)) << folder;
        }
        EXPECT_TRUE(instance.Claim(onFile)) << folder;
    }
}

} // namespace
