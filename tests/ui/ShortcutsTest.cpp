#include "ui/Shortcuts.h"

#include "support/Gui.h"
#include "ui/CommandIds.h"
#include "ui/ShortcutCaptureDialog.h"

#include <gtest/gtest.h>
#include <wx/uiaction.h>

#include <functional>

namespace {

struct ShortcutsTest : testing::Test
{
    ~ShortcutsTest() override { Shortcuts::SetOverrides({}); }
};

TEST_F(ShortcutsTest, TheUsersKeysReplaceTheDefaults)
{
    EXPECT_EQ(Shortcuts::Label(ID_FileNew, "New"), "New\tCtrl+N");
    EXPECT_EQ(Shortcuts::Label(ID_FileNewCob, "New COB"), "New COB");
    Shortcuts::SetOverrides({{"file.new", ""}, {"file.newCob", "Ctrl+Alt+N"}});
    EXPECT_EQ(Shortcuts::Label(ID_FileNew, "New"), "New");
    EXPECT_EQ(Shortcuts::Label(ID_FileNewCob, "New COB"), "New COB\tCtrl+Alt+N");
}

TEST_F(ShortcutsTest, AllDefaultsCanBeTyped)
{
    for (const ShortcutDef& definition : Shortcuts::Definitions()) {
        const wxString keys = definition.defaultAccelerator;
        EXPECT_EQ(Shortcuts::Parse(keys, definition.commandId).has_value(), !keys.empty()) << definition.key;
    }
}

TEST_F(ShortcutsTest, WritesPressedKeysAsShortcuts)
{
    const struct
    {
        int key;
        int modifiers;
        const char* text;
    } cases[] = {
        {'A', wxMOD_NONE, ""},
        {WXK_RETURN, wxMOD_NONE, ""},
        {WXK_CONTROL, wxMOD_CONTROL, ""},
        {WXK_NONE, wxMOD_CONTROL, ""},
        {'A', wxMOD_SHIFT, "Shift+A"},
        {WXK_F5, wxMOD_NONE, "F5"},
        {WXK_F13, wxMOD_NONE, "F13"},
        {'K', wxMOD_SHIFT | wxMOD_ALT | wxMOD_CONTROL, "Ctrl+Alt+Shift+K"},
        {'+', wxMOD_CONTROL, "Ctrl++"},
        {'-', wxMOD_CONTROL, "Ctrl+-"},
        {WXK_SPACE, wxMOD_CONTROL, "Ctrl+Space"},
    };
    for (const auto& [key, modifiers, text] : cases) {
        const wxString shortcut = Shortcuts::FromKey(key, modifiers);
        EXPECT_EQ(shortcut, text) << key;
        if (const auto entry = Shortcuts::Parse(shortcut, 7)) {
            EXPECT_EQ(entry->GetKeyCode(), key) << text;
            EXPECT_EQ(entry->GetCommand(), 7);
        }
    }
}

TEST(ShortcutOverridesTest, NothingRemainsOfAChoiceThatIsTheDefault)
{
    Shortcuts::Overrides overrides;
    Shortcuts::Choose(*Shortcuts::Find(ID_FileNew), "", overrides);
    Shortcuts::Choose(*Shortcuts::Find(ID_FileNewCob), "F7", overrides);
    EXPECT_EQ(overrides, (Shortcuts::Overrides{{"file.new", ""}, {"file.newCob", "F7"}}));
    Shortcuts::Choose(*Shortcuts::Find(ID_FileNew), "Ctrl+N", overrides);
    Shortcuts::Choose(*Shortcuts::Find(ID_FileNewCob), "", overrides);
    EXPECT_TRUE(overrides.empty());
}

TEST(ShortcutOverridesTest, FindsWhoElseHasTheKeys)
{
    const Shortcuts::Overrides overrides = {{"file.new", "shift+ctrl+a"}, {"file.open", ""}, {"file.save", "Shift+F6"}};
    const struct
    {
        int command;
        const char* keys;
        std::vector<wxString> owners;
    } cases[] = {
        {ID_ToolsCheckSyntax, "F7", {}},
        {ID_ToolsCheckSyntax, "", {}},
        {ID_ToolsCheckSyntax, "Ctrl+O", {}},
        {ID_ToolsCheckSyntax, "Ctrl+Shift+A", {"New CAOS Script", "Agent Inspector"}},
        {ID_FileNew, "Ctrl+Shift+A", {"Agent Inspector"}},
        {ID_InjectScript, "F9", {"Inject Install Script"}},
        {ID_ToolsCheckSyntax, "F6", {"Next Pane"}},
        {ID_ToolsCheckSyntax, "Shift+F6", {"Save"}},
        {wxID_REDO, "Ctrl+Shift+Z", {}},
        {ID_FileNew, "Ctrl+Shift+Z", {"Redo"}},
        {ID_FileNew, "Ctrl+3", {"Window > Document 3"}},
        {ID_FileNew, "Ctrl+8", {"Block Comment"}},
    };
    for (const auto& [command, keys, owners] : cases)
        EXPECT_EQ(Shortcuts::FindConflicts(*Shortcuts::Find(command), keys, overrides), owners) << command << keys;
}

/// Presses keys once the dialog is open, and gives its answer.
int Answer(ShortcutCaptureDialog& dialog, const std::function<void(wxUIActionSimulator&)>& press)
{
    dialog.CallAfter([&] {
        if (!WaitUntil([&] { return dialog.IsActive() && wxWindow::FindFocus(); }))
            return dialog.EndModal(wxID_NONE);
        wxUIActionSimulator user;
        press(user);
    });
    return dialog.ShowModal();
}

TEST(ShortcutCaptureDialogTest, TakesTheFirstKeysThatCanBeAShortcut)
{
    ShortcutCaptureDialog dialog(nullptr, "Save", "Ctrl+S");
    EXPECT_EQ(Answer(dialog,
                     [](wxUIActionSimulator& user) {
                         user.Char('A');
                         user.Char('1', wxMOD_CONTROL | wxMOD_SHIFT);
                     }),
              wxID_OK);
    EXPECT_EQ(dialog.GetShortcut(), "Ctrl+Shift+1");
}

TEST(ShortcutCaptureDialogTest, TheKeyboardReachesRemove)
{
    ShortcutCaptureDialog dialog(nullptr, "Save", "Ctrl+S");
    EXPECT_EQ(Answer(dialog,
                     [](wxUIActionSimulator& user) {
                         user.Char(WXK_TAB);
                         user.Char(WXK_SPACE);
                     }),
              wxID_OK);
    EXPECT_EQ(dialog.GetShortcut(), "");
}

TEST(ShortcutCaptureDialogTest, EscapeCancels)
{
    ShortcutCaptureDialog dialog(nullptr, "Save", "Ctrl+S");
    EXPECT_EQ(Answer(dialog, [](wxUIActionSimulator& user) { user.Char(WXK_ESCAPE); }), wxID_CANCEL);
}

} // namespace
