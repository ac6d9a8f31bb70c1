/*
 * Drives undo and redo in text fields with real key presses and compares the text that results.
 * The fixture shows one window with five kinds of field and waits until it is active, because keys
 * go to whatever has the keyboard. A test focuses a field, then sends keys through Press, which
 * waits for the expected text. The tests settle what counts as one step, when steps are dropped,
 * and which shortcuts apply.
 */
#include "ui/TextFields.h"

#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "toolkit/WrappingText.h"
#include "ui/DocumentFields.h"
#include "ui/Shortcuts.h"

#include <gtest/gtest.h>
#include <wx/combobox.h>
#include <wx/frame.h>
#include <wx/sizer.h>
#include <wx/spinctrl.h>
#include <wx/srchctrl.h>
#include <wx/textctrl.h>

namespace {

/// A window of its own without menus, as dialogs are, with text fields of all kinds.
class TextFieldsTest : public testing::Test
{
protected:
    TextFieldsTest()
    {
        auto* rows = new wxBoxSizer(wxVERTICAL);
        // The list's type is spelled out because the pointers have different classes, from which
        // none could be deduced.
        for (wxWindow* field : std::initializer_list<wxWindow*>{&line, &lines, &choice, &search, &number})
            rows->Add(field, wxSizerFlags().Expand());
        frame.SetSizer(rows);
        ShowWindow(frame);
        EXPECT_TRUE(WaitUntil([this] { return frame.IsActive(); }));
    }
    ~TextFieldsTest() override
    {
        // Destroy only queues a top-level window for deletion, so events are handled here to
        // finish it before the next test opens its own.
        frame.Destroy();
        HandlePendingEvents();
    }

    static void Focus(wxWindow& field)
    {
        field.SetFocus();
        EXPECT_TRUE(WaitUntil([&] { return field.HasFocus(); }));
    }
    static wxString GetText(const wxWindow& field)
    {
        // A spin control is read as raw text, not as a number, so that an emptied field gives ""
        // and not 0.
        const auto* number = dynamic_cast<const wxSpinCtrl*>(&field);
        return number ? number->GetTextValue() : dynamic_cast<const wxTextEntry&>(field).GetValue();
    }
    /// Presses keys until the field holds a text.
    static testing::AssertionResult Press(const std::vector<std::string>& keys, const wxWindow& field,
                                          const wxString& expected)
    {
        Desktop::Press(keys);
        HandlePendingEvents();
        // The field is compared as soon as pending events are handled, and a text that is already
        // there matches at once. A key that should do nothing is therefore best followed by one
        // that shows, as in {"ctrl+z", "End", "b"}.
        if (WaitUntil([&] { return GetText(field) == expected; }, std::chrono::seconds(20)))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << '"' << GetText(field) << "\", not \"" << expected << '"';
    }

    // Stays first: members are initialised in the order of declaration, and the fields below need
    // it as their parent, which also deletes them.
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Fields", wxDefaultPosition, wxSize(400, 400));
    wxTextCtrl& line = *new wxTextCtrl(&frame, wxID_ANY);
    WrappingText& lines = *new WrappingText(&frame);
    wxComboBox& choice = *new wxComboBox(&frame, wxID_ANY);
    wxSearchCtrl& search = *new wxSearchCtrl(&frame, wxID_ANY);
    wxSpinCtrl& number = *new wxSpinCtrl(&frame, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize, 0, 0, 99999);
};

TEST_F(TextFieldsTest, AllOfThemTakeBackWhatWasTyped)
{
    for (wxWindow* field : std::initializer_list<wxWindow*>{&line, &lines, &choice, &search, &number}) {
        SCOPED_TRACE(field->GetClassInfo()->GetClassName());
        Focus(*field);
        const wxString before = GetText(*field);
        EXPECT_TRUE(Press({"ctrl+a", "1", "2"}, *field, "12"));
        EXPECT_TRUE(Press({"ctrl+a", "7"}, *field, "7"));
        EXPECT_TRUE(Press({"ctrl+z"}, *field, "12"));
        EXPECT_TRUE(Press({"ctrl+z"}, *field, before));
        // The first key finds nothing to take back. The other two make "12" and then "7" again.
        EXPECT_TRUE(Press({"ctrl+z", "ctrl+y", "ctrl+shift+z"}, *field, "7"));
        EXPECT_TRUE(Press({"ctrl+z", "End", "BackSpace", "BackSpace"}, *field, ""));
        // Deleting dropped the "7" that could be made again, so Ctrl+Y does nothing. One undo
        // brings back both characters, as the two deletions are a single step.
        EXPECT_TRUE(Press({"ctrl+y", "ctrl+z"}, *field, "12")) << "Nothing is left to make again.";
    }
}

TEST_F(TextFieldsTest, MenusTakeBackWhereTheKeyboardIs)
{
    Focus(line);
    EXPECT_TRUE(Press({"a"}, line, "a"));
    EXPECT_TRUE(UndoInField());
    EXPECT_EQ(line.GetValue(), "");
    // The result says whether an editable field has the keyboard, not whether its text changed.
    EXPECT_TRUE(UndoInField()) << "There is a field, and nothing to take back in it.";
    EXPECT_TRUE(RedoInField());
    EXPECT_EQ(line.GetValue(), "a");
    line.SetEditable(false);
    EXPECT_FALSE(UndoInField());
    EXPECT_EQ(line.GetValue(), "a");
}

TEST_F(TextFieldsTest, TheirKeysAreThoseThatTheUserChose)
{
    // Undo moves to Ctrl+U, and another command takes Ctrl+Shift+Z from redo. Ctrl+Z thus leaves
    // the "a" alone, and only Ctrl+Y still makes "ab" again.
    Shortcuts::SetOverrides({{"edit.undo", "Ctrl+U"}, {"file.saveAll", "Ctrl+Shift+Z"}});
    Focus(line);
    EXPECT_TRUE(Press({"a", "ctrl+z", "b"}, line, "ab"));
    EXPECT_TRUE(Press({"ctrl+u", "ctrl+shift+z"}, line, ""));
    EXPECT_TRUE(Press({"ctrl+y"}, line, "ab"));
    // The overrides are shared by the whole program and would otherwise reach later tests.
    Shortcuts::SetOverrides({});
}

TEST_F(TextFieldsTest, EachWordIsAStep)
{
    Focus(lines);
    Desktop::Type("one two");
    EXPECT_TRUE(Press({"Return", "6"}, lines, "one two\n6"));
    EXPECT_TRUE(Press({"ctrl+z"}, lines, "one two\n"));
    // The line break belongs to the step of the word before it, so this takes back "two" and the
    // break together.
    EXPECT_TRUE(Press({"ctrl+z"}, lines, "one "));
    EXPECT_TRUE(Press({"x"}, lines, "one x")) << "The caret is where the word was.";
}

TEST_F(TextFieldsTest, WhoeverTypesAfterUndoCantMakeTheOldTextAgain)
{
    Focus(line);
    EXPECT_TRUE(Press({"a", "b", "ctrl+z", "c"}, line, "c"));
    // Ctrl+Y has to do nothing here; had the "ab" survived, it would come back before the "d".
    EXPECT_TRUE(Press({"ctrl+y", "End", "d"}, line, "cd"));
}

TEST_F(TextFieldsTest, WhatTheProgramFillsInIsNoStep)
{
    Focus(line);
    EXPECT_TRUE(Press({"a"}, line, "a"));
    // ChangeValue, unlike SetValue, sends no text event. The step for "a" must go all the same, or
    // undo would put it in place of the new text.
    line.ChangeValue("another item's");
    EXPECT_TRUE(Press({"ctrl+z", "End", "b"}, line, "another item'sb"));
    EXPECT_TRUE(Press({"ctrl+z", "ctrl+z"}, line, "another item's"));
}

TEST_F(TextFieldsTest, AnotherItemNeverGetsWhatTheFieldHadBefore)
{
    std::string first = "ball";
    std::string second = "bell";
    std::string* item = &first;
    DocumentFields fields([] {});
    fields.Bind(line, [&] { return item; });
    fields.Fill();
    Focus(line);
    EXPECT_TRUE(Press({"ctrl+a", "b", "e", "l", "l"}, line, "bell"));
    // Both items now read "bell", so filling changes nothing that can be seen. Undo must still
    // forget the "ball" of the first item, or the second would become "balls".
    item = &second;
    fields.Fill();
    EXPECT_TRUE(Press({"ctrl+z", "End", "s"}, line, "bells"));
    EXPECT_EQ(first, "bell");
    EXPECT_TRUE(Press({"ctrl+z"}, line, "bell"));
    EXPECT_EQ(second, "bell");
    frame.DestroyChildren(); // they use what goes with the test
}

TEST_F(TextFieldsTest, AChangeThatIsPutRightAtOnceIsOneStep)
{
    // Corrects the text while its own change is still being reported. This must not drop the
    // earlier steps as filling in from outside does: "a", the refused "x" and "b" go with one
    // undo.
    line.Bind(wxEVT_TEXT, [this](wxCommandEvent&) {
        wxString allowed = line.GetValue();
        allowed.Replace("x", "");
        line.ChangeValue(allowed);
        line.SetInsertionPointEnd();
    });
    Focus(line);
    EXPECT_TRUE(Press({"a", "x", "b"}, line, "ab"));
    EXPECT_TRUE(Press({"ctrl+z"}, line, ""));
}

TEST_F(TextFieldsTest, ArrowKeysFollowTheScreenWhereATextGoesFromRightToLeft)
{
    line.ChangeValue(wxString::FromUTF8("שלום"));
    Focus(line);
    // Home puts the caret before the first letter, at the right edge. Left on the screen is
    // forward in the text, so the "x" lands after that letter.
    EXPECT_TRUE(Press({"Home", "Left", "x"}, line, wxString::FromUTF8("שxלום")));
}

/// The toolkit needs some minutes for each of these keys.
TEST_F(TextFieldsTest, ArrowKeysTakeNoTimeInALongLine)
{
    const wxString text('x', 60'000);
    auto* output = new wxTextCtrl(&frame, wxID_ANY, wxString(), wxDefaultPosition, wxDefaultSize,
                                  wxTE_MULTILINE | wxTE_READONLY | wxTE_DONTWRAP);
    for (wxTextCtrl* field : {&line, output}) {
        field->ChangeValue(text);
        Focus(*field);
        // Starts in the middle, far from both ends: 30,000 goes to 29,999, 29,998 and back to
        // 29,999. Slow keys show as a wait that runs out.
        field->SetInsertionPoint(30'000);
        Desktop::Press({"Left", "Left", "Right"});
        EXPECT_TRUE(WaitUntil([&] { return field->GetInsertionPoint() == 29'999; }));
    }
}

} // namespace
