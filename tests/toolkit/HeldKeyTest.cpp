#include "toolkit/HeldKey.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/textctrl.h>
#include <wx/uiaction.h>

#include <algorithm>
#include <vector>

namespace {

TEST(HeldKey, IsPressedOnceHoweverOftenItRepeatsItself)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Keys");
    auto& text = *new wxTextCtrl(&frame, wxID_ANY);
    ShowWindow(frame);
    text.SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive() && text.HasFocus(); }));
    std::vector<bool> isHeld;
    frame.Bind(wxEVT_CHAR_HOOK, [&](wxKeyEvent& key) {
        if (key.GetKeyCode() == WXK_F11)
            isHeld.push_back(IsKeyHeld());
    });
    int released = 0;
    text.Bind(wxEVT_KEY_UP, [&](wxKeyEvent& key) { released += key.GetKeyCode() == WXK_F11; });

    const Desktop::RepeatingKeys repeating;
    wxUIActionSimulator user;
    for (int press = 0; press < 2; ++press) {
        isHeld.clear();
        user.KeyDown(WXK_F11);
        EXPECT_TRUE(WaitUntil([&] { return isHeld.size() >= 3; }));
        user.Char(WXK_SHIFT); // doesn't end it
        const std::size_t count = isHeld.size();
        EXPECT_TRUE(WaitUntil([&] { return isHeld.size() >= count + 3; }));
        EXPECT_FALSE(IsKeyHeld()) << "Whatever the program does now isn't for this key.";
        user.KeyUp(WXK_F11);
        EXPECT_TRUE(WaitUntil([&] { return released > press; }));
        EXPECT_EQ(std::ranges::count(isHeld, false), 1);
        EXPECT_FALSE(isHeld.front());
    }
}

} // namespace
