#include "toolkit/SideSplitter.h"

#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/panel.h>

TEST(SideSplitterTest, LetsThePageKeepItsRoomAndTheSideItsWidth)
{
    wxFrame window(nullptr, wxID_ANY, "Test");
    auto* splitter = new SideSplitter(&window);
    auto* side = new wxPanel(splitter);
    auto* page = new wxPanel(splitter);
    splitter->Split(*side, *page, 320, 220);
    const auto resize = [&](int width) {
        window.SetClientSize(width, 300);
        HandlePendingEvents();
        return WaitUntil([&] { return splitter->GetClientSize().x == width; });
    };
    ASSERT_TRUE(ShowInFrame(window));

    ASSERT_TRUE(resize(700));
    EXPECT_EQ(splitter->GetSashPosition(), 320);
    ASSERT_TRUE(resize(415)); // Both have no room.
    EXPECT_GE(page->GetSize().x, 220);
    EXPECT_GT(side->GetSize().x, 150);
    ASSERT_TRUE(resize(700));
    EXPECT_EQ(splitter->GetSashPosition(), 320);
}
