#include "toolkit/BringToFront.h"

#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

#include <xcb/xcb.h>

namespace {

TEST(BringToFront, KnowsWhetherTheUserIsInAnotherProgram)
{
    auto* frame = new wxFrame(nullptr, wxID_ANY, "Script");
    ShowWindow(*frame);
    EXPECT_TRUE(WaitUntil([frame] { return frame->IsActive() && !IsUserElsewhere(); }));

    xcb_connection_t* program = xcb_connect(nullptr, nullptr);
    const xcb_window_t window = xcb_generate_id(program);
    xcb_create_window(program, XCB_COPY_FROM_PARENT, window,
                      xcb_setup_roots_iterator(xcb_get_setup(program)).data->root, 0, 0, 200, 200, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
    xcb_map_window(program, window);
    xcb_flush(program);
    EXPECT_TRUE(WaitUntil(IsUserElsewhere));
    xcb_disconnect(program);
    EXPECT_TRUE(WaitUntil([] { return !IsUserElsewhere(); }));
    frame->Destroy();
    HandlePendingEvents();
}

} // namespace
