#include "ui/PictureView.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

namespace {

constexpr Colour kRed(255, 0, 0);

struct PictureViewTest : testing::Test
{
    PictureViewTest()
    {
        ShowWindow(*window);
        EXPECT_TRUE(WaitUntil([this] { return window->IsActive(); }));
    }
    ~PictureViewTest() override { window->Destroy(); }

    int CountRed() const { return Desktop::CountPixels(kRed, window->GetScreenRect()); }

    wxFrame* window = new wxFrame(nullptr, wxID_ANY, "Test", wxPoint(50, 50), wxSize(300, 200));
    PictureView* view = new PictureView(window);
};

} // namespace

TEST_F(PictureViewTest, DrawsThePartThatIsInView)
{
    CobImage wide{100'000, 10, std::vector<std::uint32_t>(1'000'000, PackPixel(0, 0, 255))};
    for (int y = 0; y < wide.height; ++y)
        wide.pixels[static_cast<std::size_t>(y) * wide.width + 99'990] = PackPixel(255, 0, 0);
    view->ShowPicture(wide);
    HandlePendingEvents();
    EXPECT_EQ(CountRed(), 0);
    view->Scroll(100'000, 0);
    EXPECT_TRUE(WaitUntil([this] { return CountRed() == 10; })) << CountRed();
}

TEST_F(PictureViewTest, ShowsWhatIsTransparent)
{
    CobImage picture{20, 10, std::vector<std::uint32_t>(200, PackPixel(255, 0, 0))};
    std::fill_n(picture.pixels.begin(), 100, PackPixel(255, 0, 0, 0));
    view->ShowPicture(picture);
    EXPECT_TRUE(WaitUntil([this] { return CountRed() == 100; })) << CountRed();
    view->ShowPicture({});
    EXPECT_TRUE(WaitUntil([this] { return CountRed() == 0; }));
}
