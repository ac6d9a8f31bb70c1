#include "ui/CommandTable.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "ui/CommandIds.h"
#include "ui/MenuBuilder.h"
#include "ui/Shortcuts.h"

#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/textctrl.h>

namespace {

/// A window with commands, and the caret in a text.
class CommandKeysTest : public testing::Test
{
protected:
    CommandKeysTest()
    {
        Shortcuts::SetOverrides({{"window.next", "Ctrl+Alt+Q"}, {"inject.script", "F8"}, {"inject.install", "F8"}});
        MenuBuilder::InstallExtraAccelerators(frame);
        commands.Add(ID_WindowNextTab, [this] { ran = ID_WindowNextTab; });
        commands.Add(
            ID_InjectScript, [this] { ran = ID_InjectScript; }, [] { return false; });
        commands.Add(ID_InjectInstall, [this] { ran = ID_InjectInstall; });
        commands.Bind(frame);
        ShowWindow(frame);
        text->SetFocus();
        EXPECT_TRUE(WaitUntil([this] { return frame.IsActive() && text->HasFocus(); }));
    }
    ~CommandKeysTest() override
    {
        Shortcuts::SetOverrides({});
        frame.Destroy();
    }

    CommandTable commands;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Commands");
    wxTextCtrl* text = new wxTextCtrl(&frame, wxID_ANY);
    int ran = 0;
};

TEST_F(CommandKeysTest, AltGrWritesWhatOtherKeysDo)
{
    const Desktop::KeyboardLayout german("de");
    Desktop::Press({"ISO_Level3_Shift+q"});
    EXPECT_TRUE(WaitUntil([this] { return text->GetValue() == "@"; }));
    EXPECT_EQ(ran, 0);
    Desktop::Press({"ctrl+alt+q"});
    EXPECT_TRUE(WaitUntil([this] { return ran == ID_WindowNextTab; }));
}

TEST_F(CommandKeysTest, KeysOfSeveralCommandsGoToTheOneThatCanRun)
{
    Desktop::Press({"F8"});
    EXPECT_TRUE(WaitUntil([this] { return ran == ID_InjectInstall; }));
}

} // namespace
