#include "ui/Documents.h"

#include "support/Gui.h"
#include "support/SampleDocument.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

#include <atomic>
#include <fcntl.h>
#include <string_view>
#include <sys/stat.h>
#include <thread>

namespace {

constexpr std::string_view kNetwork = "/gone/";
std::atomic<int> g_looks = 0; ///< into the network
std::atomic<bool> g_answers = false;

} // namespace

/// Takes the place of the system's `stat` in this program.
extern "C" int LookAtFile(const char* path, struct stat* status) asm("stat");
int LookAtFile(const char* path, struct stat* status)
{
    if (std::string_view(path).starts_with(kNetwork)) {
        ++g_looks;
        g_answers.wait(false);
    }
    return fstatat(AT_FDCWD, path, status, 0);
}

namespace {

TEST(Documents, KeepTheTextOfAFileThatIsGone)
{
    wxFrame frame(nullptr, wxID_ANY, "Main");
    const TemporaryFolder folder;
    SampleDocument document(&frame);
    document.path = folder.Write("toy.cob", "").string();
    KeepTextWithoutFile(document);
    EXPECT_FALSE(document.isModified);
    std::filesystem::remove(folder.Path() / "toy.cob");
    KeepTextWithoutFile(document);
    EXPECT_TRUE(document.isModified);
}

TEST(Documents, WaitOnceForANetworkThatIsGone)
{
    wxFrame frame(nullptr, wxID_ANY, "Main");
    SampleDocument document(&frame);
    for (const char* path : {"/gone/a.cob", "/gone/b.cob", "/gone/c.cob"}) {
        document.path = path;
        KeepTextWithoutFile(document);
        EXPECT_FALSE(document.isModified);
    }
    EXPECT_TRUE(WaitUntil([] { return g_looks > 0; }));
    EXPECT_EQ(g_looks, 1);
    g_answers = true;
    g_answers.notify_all();
}

} // namespace
