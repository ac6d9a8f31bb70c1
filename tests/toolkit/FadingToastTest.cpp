#include "toolkit/FadingToast.h"

#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/display.h>
#include <wx/frame.h>
#include <wx/textctrl.h>

namespace {

class FadingToastTest : public testing::Test
{
protected:
    ~FadingToastTest() override { frame.Destroy(); }

    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Window");
    FadingToast& toast = *new FadingToast(&frame);
    const wxRect screen = wxDisplay(0u).GetClientArea();
};

TEST_F(FadingToastTest, StaysOnTheScreen)
{
    struct Case
    {
        int right;
        int expectedRight;
    };
    for (const auto& [right, expectedRight] : {Case{400, 400}, Case{screen.GetRight() + 50, screen.GetRight()}}) {
        toast.ShowMessageRightAligned("Script injected.", right, 120);
        EXPECT_EQ(toast.GetPosition(), wxPoint(expectedRight - toast.GetSize().x, 120));
    }
    toast.ShowMessageRightAligned(wxString('w', 1000), 400, 120);
    EXPECT_EQ(toast.GetPosition().x, screen.x);
}

TEST_F(FadingToastTest, LeavesTheFocusAndGoesByItself)
{
    auto& text = *new wxTextCtrl(&frame, wxID_ANY);
    ShowWindow(frame);
    text.SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive() && text.HasFocus(); }));
    toast.ShowMessageRightAligned("Script injected.", 400, 120);
    EXPECT_TRUE(WaitUntil([&] { return !toast.IsShown(); }));
    EXPECT_TRUE(frame.IsActive() && text.HasFocus());
}

} // namespace
