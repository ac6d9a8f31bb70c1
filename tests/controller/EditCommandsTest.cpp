#include "controller/EditCommands.h"

#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "toolkit/StyledText.h"

#include <gtest/gtest.h>
#include <wx/clipbrd.h>
#include <wx/frame.h>
#include <wx/sizer.h>
#include <wx/spinctrl.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>

namespace {

using Clipboard = EditCommands::Clipboard;

/// A window with a script, and a field and a number beside it.
class EditCommandsTest : public testing::Test
{
protected:
    EditCommandsTest()
    {
        app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        app.frame = &frame;
        app.activeDocument = &editor;
        auto* sizer = new wxBoxSizer(wxVERTICAL);
        sizer->Add(&editor, 1, wxEXPAND);
        sizer->Add(&field);
        sizer->Add(&number);
        frame.SetSizer(sizer);
        ShowWindow(frame);
        EXPECT_TRUE(WaitUntil([this] { return frame.IsActive(); }));
    }
    ~EditCommandsTest() override
    {
        frame.DestroyChildren(); // they use what goes with the test
        frame.Destroy();
        HandlePendingEvents();
    }

    void SetScript(const wxString& script) { editor.SetContent(script, false); }

    /// Selects from the start of one line to a place in another one.
    void SelectLines(int first, int last, int column = 0)
    {
        text.SetSelection(text.PositionFromLine(first), text.PositionFromLine(last) + column);
    }

    void Focus(wxWindow& window)
    {
        window.SetFocus();
        EXPECT_TRUE(WaitUntil([&] { return window.HasFocus(); }));
    }

    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Editor", wxDefaultPosition, wxSize(600, 400));
    CaosEditorPanel& editor = *new CaosEditorPanel(&frame, app, 0);
    wxStyledTextCtrl& text = editor.GetTextControl();
    wxTextCtrl& field = *new wxTextCtrl(&frame, wxID_ANY, "field");
    wxSpinCtrl& number = *new wxSpinCtrl(&frame, wxID_ANY, "42");
    EditCommands commands{app};
};

TEST_F(EditCommandsTest, BlocksAreTheLinesThatTheSelectionTouches)
{
    SetScript("a\n  b\n\nc\nd");
    SelectLines(1, 3);
    commands.CommentBlock();
    EXPECT_EQ(editor.GetText(), "a\n*  b\n*\nc\nd");
    SelectLines(1, 3, 1);
    commands.CommentBlock();
    EXPECT_EQ(editor.GetText(), "a\n**  b\n**\n*c\nd");
    text.Undo();
    EXPECT_EQ(editor.GetText(), "a\n*  b\n*\nc\nd") << "undone in one step";
}

TEST_F(EditCommandsTest, UncommentingTakesOneMarkOfALine)
{
    SetScript("  *  endi\nendi * not this\n**two\n \t\n*");
    text.SelectAll();
    commands.UncommentBlock();
    EXPECT_EQ(editor.GetText(), "    endi\nendi * not this\n*two\n \t\n");
}

TEST_F(EditCommandsTest, OutdentingStopsAtTheMargin)
{
    SetScript("  one\n      two");
    text.SelectAll();
    commands.IndentBlock(-1);
    EXPECT_EQ(editor.GetText(), "one\n  two");
    commands.IndentBlock(1);
    EXPECT_EQ(editor.GetText(), "    one\n      two");
}

TEST_F(EditCommandsTest, ReformattingATidyScriptChangesNothing)
{
    SetScript("doif va00 eq 1 setv va00 2 endi");
    commands.Reformat();
    EXPECT_EQ(editor.GetText(), "doif va00 eq 1\n    setv va00 2\nendi");
    text.Undo();
    EXPECT_EQ(editor.GetText(), "doif va00 eq 1 setv va00 2 endi");
    text.Redo();

    text.EmptyUndoBuffer();
    commands.Reformat();
    EXPECT_FALSE(text.CanUndo());
}

TEST_F(EditCommandsTest, SendsTheSelectionOrAllAsOneLine)
{
    std::vector<wxString> sent;
    app.GetServices().SendToCommandLine = [&](const wxString& script) { sent.push_back(script); };
    SetScript("scrp 1 2 3 4\n* why\nsetv va00 1\nstop\nendm");
    commands.SendToCommandLine();
    SelectLines(2, 3);
    commands.SendToCommandLine();
    EXPECT_EQ(sent, (std::vector<wxString>{"setv va00 1 stop", "setv va00 1"}));
}

TEST_F(EditCommandsTest, ClipboardCommandsGoToTheFieldInUse)
{
    SetScript("script");
    Focus(field);
    commands.Do(Clipboard::SelectAll);
    commands.Do(Clipboard::Cut);
    EXPECT_EQ(field.GetValue(), "");
    EXPECT_EQ(editor.GetText(), "script");

    Focus(text);
    commands.Do(Clipboard::SelectAll);
    commands.Do(Clipboard::Paste);
    EXPECT_EQ(editor.GetText(), "field");
    commands.Do(Clipboard::Undo);
    EXPECT_EQ(editor.GetText(), "script");

    Focus(number);
    commands.Do(Clipboard::SelectAll);
    commands.Do(Clipboard::Cut);
    EXPECT_EQ(editor.GetText(), "script");
    EXPECT_EQ(number.GetTextValue(), "");

    app.activeDocument = nullptr;
    EXPECT_TRUE(commands.CanDo());
    Focus(frame);
    EXPECT_FALSE(commands.CanDo());
}

} // namespace
