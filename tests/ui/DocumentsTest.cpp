#include "ui/Documents.h"

#include "support/GoneNetwork.h"
#include "support/Gui.h"
#include "support/SampleDocument.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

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
    GoneNetwork::hangs = true;
    for (const char* path : {"/gone/a.cob", "/gone/b.cob", "/gone/c.cob"}) {
        document.path = path;
        KeepTextWithoutFile(document);
        EXPECT_FALSE(document.isModified);
    }
    EXPECT_TRUE(WaitUntil([] { return GoneNetwork::looks > 0; }));
    EXPECT_EQ(GoneNetwork::looks, 1);
    GoneNetwork::hangs = false;
    GoneNetwork::hangs.notify_all();
}

} // namespace
