#include "toolkit/LatinKey.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "ui/Shortcuts.h"
#include "ui/ToolWindow.h"

#include <gtest/gtest.h>
#include <wx/textctrl.h>

namespace {

TEST(LatinKeyTest, ShortcutsWorkAndCanBeChosenInEachKeyboardLayout)
{
    constexpr int kCommand = 1, kOther = 2;
    auto& window = *new ToolWindow(nullptr, "Snippets", wxSize(400, 300));
    auto* name = new wxTextCtrl(&window, wxID_ANY);
    wxString chosen;
    int count = 0;
    window.Bind(wxEVT_CHAR_HOOK, [&](wxKeyEvent& key) {
        key.Skip();
        chosen += Shortcuts::FromKey(key.GetKeyCode(), key.GetModifiers());
    });
    window.Bind(
        wxEVT_MENU, [&](wxCommandEvent&) { ++count; }, kCommand);
    window.Bind(
        wxEVT_MENU, [&](wxCommandEvent&) { ADD_FAILURE() << "The shortcut of another key"; }, kOther);
    ShowWindow(window);
    name->SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return window.IsActive() && name->HasFocus(); }));

    const struct
    {
        const char* layouts;
        const char* key; ///< a number is a place on the keyboard, in the first layout
        const char* shortcut;
    } cases[] = {
        {"ru,us", "ctrl+45", "Ctrl+K"},
        {"ru,us", "ctrl+k", "Ctrl+K"},
        {"ru,us", "alt+shift+45", "Alt+Shift+K"},
        {"ru,us", "ctrl+bracketleft", "Ctrl+["},
        {"gr,us", "ctrl+24", "Ctrl+Q"},        // It writes a semicolon.
        {"ru,fr", "ctrl+q", "Ctrl+Q"},         // where others have A
        {"ru,fr", "ctrl+ampersand", "Ctrl+&"}, // where others have 1
        {"ru,us", "ctrl+F8", "Ctrl+F8"},
    };
    for (const auto& [layouts, key, shortcut] : cases) {
        SCOPED_TRACE(std::string(layouts) + ", " + key);
        const Desktop::KeyboardLayout keyboard(layouts);
        window.SetKeys({Shortcuts::Parse(shortcut, kCommand).value(), Shortcuts::Parse("Ctrl+1", kOther).value()});
        chosen.clear();
        count = 0;
        Desktop::Press({key});
        EXPECT_TRUE(WaitUntil([&] { return count == 1; }, std::chrono::seconds(10)));
        EXPECT_EQ(chosen, shortcut);
    }
    EXPECT_EQ(name->GetValue(), "");
    window.Destroy();
}

} // namespace
