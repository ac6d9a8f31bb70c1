#include "commandline/GlobalHotkey.h"

#include "core/ProcessRunner.h"
#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"

#include <gtest/gtest.h>

namespace {

class GlobalHotkeyTest : public testing::Test
{
protected:
    bool Register(GlobalHotkey& hotkey, const wxString& keys)
    {
        return hotkey.Register(
            keys, [this] { ++pressed; }, error);
    }

    int pressed = 0;
    wxString error;
};

TEST_F(GlobalHotkeyTest, SaysWhyKeysCannotBeClaimed)
{
    const std::pair<const char*, const char*> cases[] = {
        {"", "That shortcut cannot be used."},
        {"Ctrl+Nonsense", "That shortcut cannot be used."},
        {"A", "A global shortcut needs a modifier key, or a function key on its own."},
        {"Ctrl+Pause", "That key cannot be used as a global shortcut."},
        {"F24", "That key is not on the current keyboard layout."},
        {"Shift+A", ""},
        {"F8", ""},
        {"Ctrl+`", ""},
        {"Ctrl+Alt+PageUp", ""},
    };
    GlobalHotkey hotkey;
    for (const auto& [keys, reason] : cases) {
        EXPECT_EQ(Register(hotkey, keys), *reason == '\0') << keys;
        EXPECT_EQ(error, reason) << keys;
    }
    PrivateHome environment;
    environment.Set("WAYLAND_DISPLAY", "wayland-0");
    EXPECT_FALSE(Register(hotkey, "F8"));
    EXPECT_EQ(error, "Wayland doesn't support global keyboard shortcuts.");
}

TEST_F(GlobalHotkeyTest, HearsEachPressWhoeverHasTheKeyboard)
{
    GlobalHotkey hotkey;
    ASSERT_TRUE(Register(hotkey, "Ctrl+`"));
    Desktop::Press({"ctrl+grave"});
    EXPECT_TRUE(WaitUntil([this] { return pressed == 1; }));
    Desktop::Press({"Num_Lock", "Caps_Lock", "grave", "ctrl+grave", "Num_Lock", "Caps_Lock"});
    EXPECT_TRUE(WaitUntil([this] { return pressed == 2; }));

    ASSERT_TRUE(Register(hotkey, "F8"));
    Desktop::Press({"ctrl+grave", "F8"});
    EXPECT_TRUE(WaitUntil([this] { return pressed == 3; }));
    hotkey.Unregister();
    Desktop::Press({"F8"});
    HandlePendingEvents();
    EXPECT_EQ(pressed, 3);
}

TEST_F(GlobalHotkeyTest, CountsAHeldKeyOnce)
{
    GlobalHotkey hotkey;
    ASSERT_TRUE(Register(hotkey, "F8"));
    const Desktop::RepeatingKeys repeating;
    RunProcess({"xdotool", "keydown", "F8", "sleep", "1", "keyup", "F8", "key", "F8"}); // It repeats after 0.7 seconds.
    EXPECT_TRUE(WaitUntil([this] { return pressed >= 2; }));
    HandlePendingEvents();
    EXPECT_EQ(pressed, 2);
}

TEST_F(GlobalHotkeyTest, LeavesKeysToWhoeverHasThem)
{
    GlobalHotkey first, second;
    ASSERT_TRUE(Register(first, "F8"));
    EXPECT_FALSE(Register(second, "F8"));
    EXPECT_EQ(error, "Another application is already using that shortcut.");
    first.Unregister();
    EXPECT_TRUE(Register(second, "F8"));
}

TEST_F(GlobalHotkeyTest, MayBeGivenOtherKeysWhileItIsHandled)
{
    GlobalHotkey hotkey;
    const auto text = std::make_shared<wxString>("still there");
    wxString seen;
    ASSERT_TRUE(hotkey.Register(
        "F8",
        [&, text] {
            Register(hotkey, "F9");
            seen = *text;
        },
        error));
    Desktop::Press({"F8"});
    ASSERT_TRUE(WaitUntil([&] { return !seen.empty(); }));
    Desktop::Press({"F9"});
    EXPECT_TRUE(WaitUntil([this] { return pressed == 1; }));
}

} // namespace
