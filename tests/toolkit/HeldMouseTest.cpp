#include "toolkit/HeldMouse.h"

#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/panel.h>

TEST(HeldMouse, IsFreeWhenTheWindowThatHeldItIsGone)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Picture");
    auto* page = new wxPanel(&frame);
    auto* picture = new wxPanel(page);
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); })); // Windows that aren't there yet can't hold the mouse.
    picture->CaptureMouse();
    page->Destroy();
    EXPECT_EQ(wxWindow::GetCapture(), nullptr);
    frame.Destroy();
}
