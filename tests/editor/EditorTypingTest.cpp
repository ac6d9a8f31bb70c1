/*
 * Types, pastes and presses keys in a shown editor and compares the text, the folds or the shaded
 * words that result. What a key or a paste does is checked at once, while changes that follow a
 * pause or a repaint are awaited with WaitUntil. Copy fills the clipboard before Press sends the
 * keys for pasting, and Shades reads the indicators through Marked.
 */
#include "EditorTest.h"
#include "editor/BlockMatcher.h"
#include "toolkit/EditStep.h"
#include "toolkit/StyledText.h"
#include "ui/CAOSLexer.h"

#include <wx/clipbrd.h>

namespace {

class EditorTypingTest : public EditorTest
{
protected:
    void Press(int key, int modifiers = wxMOD_NONE)
    {
        wxKeyEvent event(wxEVT_KEY_DOWN);
        event.m_keyCode = key;
        // The modifiers are compared as a whole, so a key can be pressed with Control or with
        // Shift, but not with both.
        event.SetControlDown(modifiers == wxMOD_CONTROL);
        event.SetShiftDown(modifiers == wxMOD_SHIFT);
        text.GetEventHandler()->ProcessEvent(event);
    }

    static void Copy(const std::string& copied)
    {
        ASSERT_TRUE(wxTheClipboard->Open());
        // The clipboard takes ownership of the data object. It must be closed again before the
        // editor can open it to paste.
        wxTheClipboard->SetData(new wxTextDataObject(wxString::FromUTF8(copied)));
        wxTheClipboard->Close();
    }

    /// Whether the control shades just these words once it has painted itself.
    bool Shades(const std::vector<wxString>& words)
    {
        // The lists must match in number and order, so one shaded word too many fails too. An
        // empty list means that nothing is shaded.
        return WaitUntil([&] { return Marked(CAOSLexer::kBlockMatch) == words; });
    }
};

TEST_F(EditorTypingTest, EnterIndentsTheNewLine)
{
    Load("reps 2");
    text.DocumentEnd();
    text.CmdKeyExecute(wxSTC_CMD_NEWLINE);
    text.AddText("inst");
    text.CmdKeyExecute(wxSTC_CMD_NEWLINE);
    // The block word moves the next line in by four columns, and the line after inst keeps that
    // depth.
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n    inst\n    ");
    EXPECT_EQ(text.GetCurrentPos(), text.GetLength());
}

TEST_F(EditorTypingTest, EachLineIsTakenBackByItself)
{
    for (const char* word : {"inst", "slow"}) {
        text.AddText(word);
        text.CmdKeyExecute(wxSTC_CMD_NEWLINE);
    }
    text.AddText("stop");
    // A line break is undone together with the word typed before it: the second step takes "slow"
    // and its break, and the third "inst" and its break.
    for (const char* left : {"inst\nslow\n", "inst\n", ""}) {
        text.Undo();
        EXPECT_EQ(editor.GetTextBytes(), left);
    }
}

TEST_F(EditorTypingTest, ClosedBlockMovesIntoPlaceWhenTypingPauses)
{
    Load("doif 1 eq 1\n  doif 2 eq 2\n  endi\n        end");
    text.SetFocus();
    text.DocumentEnd();
    // The last letter completes endi. Nothing moves yet, as the layout waits until typing pauses.
    text.AddText("i");
    const auto isPlaced = [&] { return editor.GetTextBytes().ends_with("\nendi"); };
    ASSERT_TRUE(WaitUntil(isPlaced));
    // The end of the outer block lays out the lines inside it too, so the inner block goes from
    // column 2 to 4.
    EXPECT_EQ(editor.GetTextBytes(), "doif 1 eq 1\n    doif 2 eq 2\n    endi\nendi");
    EXPECT_EQ(text.GetCurrentPos(), text.GetLength());
    // One step takes back the whole move, but leaves the letter that was typed before it.
    text.Undo();
    EXPECT_EQ(editor.GetTextBytes(), "doif 1 eq 1\n  doif 2 eq 2\n  endi\n        endi");
}

TEST_F(EditorTypingTest, TheCaretStaysInViewWhenItsLineMovesFar)
{
    // 300 blanks are wider than the window, so the control has to scroll sideways to show the
    // caret. When the line then moves to the left edge, the view has to follow.
    Load("doif 1 eq 1\n" + std::string(300, ' ') + "end");
    text.SetFocus();
    text.DocumentEnd();
    text.AddText("i");
    EXPECT_GT(text.GetXOffset(), 0);
    ASSERT_TRUE(WaitUntil([&] { return editor.GetTextBytes().ends_with("\nendi"); }));
    EXPECT_GT(text.PointFromPosition(text.GetCurrentPos()).x, 0);
}

TEST_F(EditorTypingTest, LinesStayAfterSavingOrUndoingAndWhereACommandPutThem)
{
    text.SetFocus();
    ASSERT_TRUE(WaitUntil([this] { return text.HasFocus(); }));
    // Things that can happen between typing and the pause, and that must call off the pending
    // layout.
    const std::function<void()> actions[] = {[this] { editor.SetModified(false); },
                                             [this] {
                                                 const EditStep step(text);
                                                 // Writes the same four bytes again. The text stays
                                                 // equal, but the last change is now that of a
                                                 // command and not of typing.
                                                 StyledText::ReplaceBytes(text, text.GetLength() - 4, text.GetLength(),
                                                                          "inst");
                                             },
                                             [this] {
                                                 text.Undo();
                                                 text.Redo();
                                             }};
    for (const auto& action : actions) {
        // If the pending layout did run, the last line would go from column 2 to 0, to stand below
        // the first inst.
        Load("inst\n  ins");
        text.DocumentEnd();
        text.AddText("t");
        action();
        wxTimer pause;
        pause.StartOnce(700); // longer than the pause that indents an edited line
        ASSERT_TRUE(WaitUntil([&] { return !pause.IsRunning(); }));
        EXPECT_EQ(editor.GetTextBytes(), "inst\n  inst");
    }
}

TEST_F(EditorTypingTest, TabCompletesOrIndents)
{
    // A word with a single completion is finished by Tab. Behind a whole word Tab fills up to the
    // next stop, from column 4 to 8, and Shift+Tab there leaves the text alone.
    Load("gsu");
    text.DocumentEnd();
    Press(WXK_TAB);
    EXPECT_EQ(editor.GetTextBytes(), "gsub");
    Press(WXK_TAB);
    EXPECT_EQ(editor.GetTextBytes(), "gsub    ");
    Press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_EQ(editor.GetTextBytes(), "gsub    ");

    Load("gsub");
    // Inside a word that is already complete, Tab just takes the caret to its end.
    text.GotoPos(3);
    Press(WXK_TAB);
    EXPECT_EQ(editor.GetTextBytes(), "gsub");
    EXPECT_EQ(text.GetCurrentPos(), 4);

    // Several commands begin with these letters, so a list opens instead of one of them being
    // inserted.
    Load("se");
    text.DocumentEnd();
    Press(WXK_TAB);
    EXPECT_TRUE(text.AutoCompActive());
    text.AutoCompCancel();
}

TEST_F(EditorTypingTest, AListOfCompletionsGoesWhenTheUserTypesElsewhere)
{
    Load("se");
    text.SetFocus();
    ASSERT_TRUE(WaitUntil([this] { return frame.IsActive() && text.HasFocus(); }));
    text.DocumentEnd();
    Press(WXK_TAB);
    ASSERT_TRUE(text.AutoCompActive());
    (new wxTextCtrl(editor.GetParent(), wxID_ANY))->SetFocus();
    // The new control has taken the focus from the text, which is what has to close the list.
    EXPECT_TRUE(WaitUntil([this] { return !text.AutoCompActive(); }));
}

TEST_F(EditorTypingTest, TabMovesTheSelectedLines)
{
    Load("one\ntwo\nthree");
    // The selection ends at the very start of the third line, and a line touched like that must
    // not move.
    text.SetSelection(1, text.PositionFromLine(2));
    Press(WXK_TAB);
    EXPECT_EQ(editor.GetTextBytes(), "    one\n    two\nthree");
    Press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_EQ(editor.GetTextBytes(), "one\ntwo\nthree");
}

TEST_F(EditorTypingTest, PastedLinesAreLaidOut)
{
    Load("reps 2\n\nrepe");
    text.GotoPos(text.PositionFromLine(1));
    // The pasted text has a command behind the condition and Windows line ends. The layout gives
    // inst a line of its own and leaves plain line feeds.
    Copy("doif 1 eq 1 inst\r\nendi");
    Press('V', wxMOD_CONTROL);
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n    doif 1 eq 1\n        inst\n    endi\nrepe");
    EXPECT_EQ(text.GetCurrentLine(), 3);
    // Pasting and laying out are one step for undo.
    text.Undo();
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n\nrepe");

    // A piece without a line break goes in as it is: its inner blanks stay and it isn't indented.
    Copy("inst   inst");
    Press(WXK_INSERT, wxMOD_SHIFT);
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\ninst   inst\nrepe");
}

TEST_F(EditorTypingTest, AScriptIsLaidOutWithTheCommandsOfItsOwnGame)
{
    const wxString script = "setv cls2 2 20 1\n";
    Load(script);
    // The app's table is that of Creatures 3, so the layout has to go by the game in the origin of
    // the script.
    editor.Origin().SetGame(GameVersion::Creatures2);
    editor.Reformat();
    EXPECT_EQ(editor.GetText(), script);
}

TEST_F(EditorTypingTest, TypingGoesOnRightBehindPastedLines)
{
    struct Case
    {
        wxString before; ///< with a bar at the caret
        std::string after;
    };
    const Case cases[] = {
        {"inst\n|", "inst\noutv 1\noutv 2\nX"},
        {"inst\n|\n\nstop\n", "inst\noutv 1\noutv 2\nX\n\nstop\n"},
        {"inst\n|stop", "inst\noutv 1\noutv 2\nXstop"},
    };
    // The copied text ends with a line break, so what is typed next belongs on the line below it.
    // One copy serves the three cases.
    Copy("outv 1\noutv 2\n");
    for (const Case& c : cases) {
        Load(c.before);
        // Selects the bar, so that pasting replaces it and leaves the caret in its place.
        text.SetSelection(c.before.Find('|'), c.before.Find('|') + 1);
        Press('V', wxMOD_CONTROL);
        text.AddText("X");
        EXPECT_EQ(editor.GetTextBytes(), c.after);
    }
}

TEST_F(EditorTypingTest, ANewLayoutKeepsTheEndOfTheLastLine)
{
    // The two line breaks at the end become one, but the last line doesn't lose its own. In the
    // second script the break lies within an open string.
    Load("reps 2\ninst\nrepe\n\n");
    editor.Reformat();
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n    inst\nrepe\n");
    Load("outs \"open\n");
    editor.Reformat();
    EXPECT_EQ(editor.GetTextBytes(), "outs \"open\n");
}

TEST_F(EditorTypingTest, PastedLinesStayWithoutACommandTable)
{
    // With no commands known, there is nothing to lay the lines out by, so they must arrive
    // unchanged.
    app.syntax.Clear();
    Copy("reps 2\n  inst   inst\n repe");
    Press('V', wxMOD_CONTROL);
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n  inst   inst\n repe");
}

TEST_F(EditorTypingTest, PlainTextIsLeftAlone)
{
    editor.SetPlainText();
    Load("reps 2");
    text.DocumentEnd();
    text.CmdKeyExecute(wxSTC_CMD_NEWLINE);
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n");
    Press(WXK_TAB);
    Copy("a  b\nc");
    Press('V', wxMOD_CONTROL);
    // The four blanks come from Tab. Neither Enter nor the paste indented anything.
    EXPECT_EQ(editor.GetTextBytes(), "reps 2\n    a  b\nc");
}

TEST_F(EditorTypingTest, ClosedFoldsStayClosed)
{
    Load("reps 2\ninst\nrepe\nreps 2\ninst\nrepe");
    text.ToggleFold(3);
    text.GotoPos(0);
    editor.Reformat();
    EXPECT_TRUE(text.GetLineVisible(1));
    EXPECT_FALSE(text.GetLineVisible(4));
    editor.SetContentPreservingCaret("inst\nreps 2\n    inst\nrepe\n\nreps   2\n    inst\nrepe");
    EXPECT_TRUE(text.GetLineVisible(2));
    EXPECT_FALSE(text.GetLineVisible(6));
}

TEST_F(EditorTypingTest, LinesOfAFoldThatIsGoneShowAgain)
{
    Load("reps 2\n    inst\nrepe\nreps 3\n    inst\nrepe");
    text.ToggleFold(0);
    text.ToggleFold(3);
    // Takes the word reps away and with it the first fold. Its line would stay hidden with nothing
    // left to open it, while the second fold must stay closed.
    text.DeleteRange(0, 4);
    ASSERT_TRUE(WaitUntil([&] { return text.GetLineVisible(1); }));
    EXPECT_FALSE(text.GetLineVisible(4));
}

TEST_F(EditorTypingTest, ShadesTheBlockAtTheCaret)
{
    Load("doif 1 eq 1\n    reps 2\n    repe\nelse\nendi");
    // Position 4 is right behind doif and still counts as being at the word. Position 5, after the
    // blank, doesn't.
    text.GotoPos(4);
    EXPECT_TRUE(Shades({"doif", "else", "endi"}));
    text.GotoPos(5);
    EXPECT_TRUE(Shades({}));
    text.GotoPos(text.GetLineIndentPosition(1));
    EXPECT_TRUE(Shades({"reps", "repe"}));
    // Without repe the block has no second word, so reps at the caret isn't shaded either.
    text.DeleteRange(text.GetLineIndentPosition(2), 4);
    EXPECT_TRUE(Shades({}));
}

} // namespace
