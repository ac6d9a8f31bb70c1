#include "toolkit/BringToFront.h"

#include "support/OtherProgram.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>

#include <cstdlib>
#include <optional>
#include <string_view>
#include <xcb/xcb.h>

namespace {

TEST(BringToFront, KnowsWhetherTheUserIsInAnotherProgram)
{
    auto* frame = new wxFrame(nullptr, wxID_ANY, "Script");
    ShowWindow(*frame);
    EXPECT_TRUE(WaitUntil([frame] { return frame->IsActive() && !IsUserElsewhere(); }));

    std::optional<OtherProgram> program(std::in_place);
    EXPECT_TRUE(WaitUntil(IsUserElsewhere));
    program.reset();
    EXPECT_TRUE(WaitUntil([] { return !IsUserElsewhere(); }));
    frame->Destroy();
    HandlePendingEvents();
}

TEST(BringToFront, NobodyWorksInAWindowThatHasGone)
{
    // What openbox may leave behind when two windows close at once.
    constexpr std::string_view kActive = "_NET_ACTIVE_WINDOW";
    xcb_connection_t* desktop = xcb_connect(nullptr, nullptr);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(desktop)).data->root;
    const xcb_window_t gone = xcb_generate_id(desktop);
    xcb_intern_atom_reply_t* active =
        xcb_intern_atom_reply(desktop, xcb_intern_atom(desktop, false, kActive.size(), kActive.data()), nullptr);
    ASSERT_TRUE(active);
    free(xcb_request_check(desktop, xcb_change_property_checked(desktop, XCB_PROP_MODE_REPLACE, root, active->atom,
                                                                XCB_ATOM_WINDOW, 32, 1, &gone)));
    EXPECT_FALSE(IsUserElsewhere());
    free(active);
    xcb_disconnect(desktop);
}

} // namespace
