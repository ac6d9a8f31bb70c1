#include "commandline/CommandLinePanel.h"

#include "commandline/CommandLineEditDialog.h"
#include "support/Controls.h"
#include "support/Desktop.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "toolkit/StyledText.h"

#include <gmock/gmock.h>
#include <wx/button.h>
#include <wx/listbox.h>
#include <wx/srchctrl.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>

using testing::ElementsAre;

namespace {

/// The command line in a window of its own, used with the keyboard. No game runs.
class CommandLinePanelTest : public testing::Test
{
protected:
    CommandLinePanelTest()
    {
        app.syntax.Load(VELK_SOURCE_DIR "/data/c3/caos.syntax");
        app.GetServices().GetCommandLineSession = [this] { return &session; };
        wxString error;
        EXPECT_TRUE(session.GetStore().SaveSnippet("greet", "outs \"%1, %2\"", false, error)) << error;
        EXPECT_TRUE(session.GetStore().SaveSubstitution("pi", "3", false, error)) << error;
        panel = new CommandLinePanel(&frame, app);
        ShowWindow(frame);
        EXPECT_TRUE(WaitUntil([this] { return frame.IsActive(); }));
        panel->FocusInput();
        EXPECT_TRUE(WaitUntil([this] { return Editor().HasFocus(); }));
    }
    ~CommandLinePanelTest() override
    {
        frame.DestroyChildren();
        frame.Destroy();
        HandlePendingEvents();
    }

    wxStyledTextCtrl& Editor() const { return *Find<wxStyledTextCtrl>(*panel); }
    std::string Input() const { return StyledText::GetBytes(Editor()); }
    std::string Selection() const { return StyledText::GetSelection(Editor()); }

    std::string Transcript() const
    {
        const auto* text = Find<wxTextCtrl>(*panel, [](const wxTextCtrl& control) { return control.IsMultiLine(); });
        return text->GetValue().utf8_string();
    }

    /// Presses keys until the input holds a text.
    testing::AssertionResult Press(const std::vector<std::string>& keys, const std::string& expected)
    {
        Desktop::Press(keys);
        return Expect(expected);
    }
    testing::AssertionResult Type(const std::string& text, const std::string& expected)
    {
        Desktop::Type(text);
        return Expect(expected);
    }
    testing::AssertionResult Expect(const std::string& expected)
    {
        HandlePendingEvents();
        if (WaitUntil([&] { return Input() == expected; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << '"' << Input() << "\", not \"" << expected << '"';
    }

    /// Double-clicks the first entry of the list.
    void ChooseInList()
    {
        auto& list = *Find<wxListBox>(*panel);
        wxCommandEvent event(wxEVT_LISTBOX_DCLICK, list.GetId());
        event.SetInt(0);
        list.ProcessWindowEvent(event);
        HandlePendingEvents();
    }

    std::vector<std::string> History() { return session.GetHistory().Entries(); }

    FakeAppFrame app;
    CommandLineSession session{app};
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Command Line", wxDefaultPosition, wxSize(800, 400));
    CommandLinePanel* panel = nullptr;
};

TEST_F(CommandLinePanelTest, RunsWhatIsTypedAndBringsItBack)
{
    EXPECT_TRUE(Type("outv 1\n", ""));
    EXPECT_TRUE(Type("targ norn\n", ""));
    EXPECT_TRUE(Type("outv", "outv"));
    EXPECT_TRUE(Press({"shift+Return"}, "outv\n"));
    EXPECT_TRUE(Type("2\n", ""));
    EXPECT_TRUE(Type("  \n", "")) << "Nothing is run.";
    EXPECT_THAT(History(), ElementsAre("outv\n2", "targ norn", "outv 1"));
    EXPECT_TRUE(Transcript().ends_with("\n> outv 1\n> targ norn\n> outv\n2\n")) << Transcript();

    EXPECT_TRUE(Type("outv", "outv"));
    EXPECT_TRUE(Press({"Up"}, "outv\n2"));
    EXPECT_TRUE(Press({"Up", "Up"}, "outv 1")) << "The first key goes up inside the text.";
    EXPECT_TRUE(Press({"Down"}, "outv\n2"));
    EXPECT_TRUE(Press({"Down"}, "outv"));
    EXPECT_TRUE(Press({"Up", "BackSpace"}, "outv\n"));
    EXPECT_TRUE(Press({"Escape"}, ""));
}

TEST_F(CommandLinePanelTest, EscapeClearsBeforeItLeaves)
{
    std::string calls;
    panel->onEscapeWhenEmpty = [&] { calls += "escape "; };
    panel->onExit = [&] { calls += "exit "; };
    EXPECT_TRUE(Type("a", "a"));
    EXPECT_TRUE(Press({"Escape"}, ""));
    EXPECT_EQ(calls, "");
    Desktop::Press({"Escape"});
    EXPECT_TRUE(WaitUntil([&] { return calls == "escape "; }));
    EXPECT_TRUE(Type("Exit\n", ""));
    EXPECT_EQ(calls, "escape exit ");
}

TEST_F(CommandLinePanelTest, EscapeClosesTheListOfCompletionsOnly)
{
    EXPECT_TRUE(Type("out", "out"));
    Desktop::Press({"Tab"});
    EXPECT_TRUE(WaitUntil([this] { return Editor().AutoCompActive(); }));
    Desktop::Press({"Escape"});
    EXPECT_TRUE(WaitUntil([this] { return !Editor().AutoCompActive(); }));
    EXPECT_TRUE(Type("v $p", "outv $p"));
    EXPECT_TRUE(Press({"Tab"}, "outv $pi"));
    EXPECT_TRUE(Type(" xyz", "outv $pi xyz"));
    EXPECT_TRUE(Press({"Tab", "space"}, "outv $pi xyz ")) << "Nothing fits, and the keyboard stays here.";
}

TEST_F(CommandLinePanelTest, TheFieldsOfASnippetAreFilledInOneByOne)
{
    EXPECT_TRUE(Type("typed before", "typed before"));
    ChooseInList();
    EXPECT_EQ(Input(), "/greet %1 %2");
    EXPECT_EQ(Selection(), "%1");
    EXPECT_TRUE(Press({"BackSpace", "Delete", "ctrl+x"}, "/greet %1 %2"));
    EXPECT_TRUE(Type("Hi", "/greet Hi %2"));
    Desktop::Press({"Return"});
    EXPECT_TRUE(WaitUntil([this] { return Selection() == "%2"; })) << "This one is missing.";
    EXPECT_TRUE(Type("\"my friend", "/greet Hi \"my friend"));
    EXPECT_TRUE(Press({"Tab", "BackSpace"}, "/greet %1 \"my friend")) << "An empty field has its sign again.";
    EXPECT_TRUE(Press({"Escape"}, "typed before"));

    ChooseInList();
    EXPECT_TRUE(Type("Hi you ", "/greet Hi you")) << "A blank leads to the next field, if there is one.";
    EXPECT_TRUE(Press({"ctrl+BackSpace"}, "/greet Hi %2"));
    panel->PutInInput("my\r\nold\nfriend");
    EXPECT_EQ(Input(), "/greet Hi my old friend");
    EXPECT_TRUE(Press({"Return"}, ""));
    EXPECT_THAT(History(), ElementsAre("/greet Hi \"my old friend\""));
}

TEST_F(CommandLinePanelTest, NothingIsChangedOutsideTheFields)
{
    ChooseInList();
    Editor().SetEmptySelection(2);
    EXPECT_TRUE(Type("a", "/greet a %2"));
    Editor().InsertText(1, "x");
    EXPECT_EQ(Input(), "/greet a %2");
    // The commands of the menus.
    Editor().SelectAll();
    EXPECT_EQ(Selection(), "a");
    Editor().Undo();
    EXPECT_EQ(Input(), "/greet a %2");
    Editor().Cut();
    EXPECT_EQ(Input(), "/greet %1 %2");
    Editor().Paste();
    EXPECT_EQ(Input(), "/greet a %2");
    // Replacing the text ends the form.
    StyledText::ReplaceBytes(Editor(), 0, Editor().GetLength(), "new");
    HandlePendingEvents();
    EXPECT_TRUE(Type("x ", "x new"));
}

TEST_F(CommandLinePanelTest, EarlierUsesOfASnippetLeadBackToItsFields)
{
    session.Submit("/greet you there");
    session.Submit("outv 1");
    ChooseInList();
    EXPECT_TRUE(Type("Hi", "/greet Hi %2"));
    EXPECT_TRUE(Press({"Up"}, "/greet you there"));
    EXPECT_TRUE(Press({"Down"}, "/greet Hi %2"));
    EXPECT_TRUE(Press({"Tab"}, "/greet Hi %2"));
    EXPECT_TRUE(Type("ho", "/greet Hi ho"));
}

TEST_F(CommandLinePanelTest, TextFromElsewhereIsPutInAsAWordOfItsOwn)
{
    panel->PutInInput("targ norn");
    panel->PutInInput("outv 1\n");
    panel->PutInInput("outv 2");
    panel->PutInInput("");
    EXPECT_EQ(Input(), "targ norn outv 1\noutv 2");
    EXPECT_THAT(History(), ElementsAre());
}

TEST_F(CommandLinePanelTest, ALongCommandHasADialogOfItsOwn)
{
    CommandLineEditDialog dialog(&frame, session, "outv 1 doif 1 eq 2 outv 2 endi");
    auto* reformat = Find<wxButton>(dialog, [](const wxButton& button) { return button.GetLabel() == "Reformat"; });
    wxCommandEvent click(wxEVT_BUTTON, reformat->GetId());
    reformat->ProcessWindowEvent(click);
    EXPECT_EQ(dialog.GetText(), "outv 1\ndoif 1 eq 2\n    outv 2\nendi");
    dialog.CallAfter([&dialog] {
        EXPECT_TRUE(WaitUntil([&dialog] { return dialog.IsActive(); }));
        Desktop::Press({"Return", "ctrl+Return"});
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_TRUE(dialog.GetText().ends_with("endi\n"));
}

TEST_F(CommandLinePanelTest, EscapeDropsNoLongCommandThatWasWritten)
{
    CommandLineEditDialog dialog(&frame, session, "outv 1");
    const auto press = [&dialog](const std::vector<std::string>& keys) {
        dialog.CallAfter([&dialog, keys] {
            EXPECT_TRUE(WaitUntil([&dialog] { return dialog.IsActive(); }));
            Desktop::Press(keys);
        });
        return dialog.ShowModal();
    };
    EXPECT_EQ(press({"space", "Escape", "ctrl+Return"}), wxID_OK);
    EXPECT_EQ(dialog.GetText(), "outv 1 ");
    EXPECT_EQ(press({"BackSpace", "Escape"}), wxID_CANCEL);
}

TEST_F(CommandLinePanelTest, FollowsTheSessionToAnotherGame)
{
    const auto& list = *Find<wxListBox>(*panel);
    EXPECT_EQ(list.GetCount(), 1u);
    session.SetGame(GameVersion::Creatures2);
    EXPECT_EQ(list.GetCount(), 0u);
    session.SetGame(GameVersion::Creatures3);
    EXPECT_EQ(list.GetCount(), 1u);
}

TEST_F(CommandLinePanelTest, WhoClicksBesideAButtonGoesOnTyping)
{
    const wxRect filter = Find<wxSearchCtrl>(*panel)->GetScreenRect();
    const wxPoint beside = frame.ScreenToClient(wxPoint(filter.GetRight() + 50, filter.y + filter.height / 2));
    Desktop::Click(beside.x, beside.y);
    EXPECT_TRUE(Type("a b", "a b"));
}

TEST_F(CommandLinePanelTest, WhoComesBackFromTheSnippetManagerGoesOnTyping)
{
    const auto click = [this](const wxString& label) {
        for (const wxButton* button : FindAll<wxButton>(*panel)) {
            if (button->GetLabel() != label)
                continue;
            const wxRect place = button->GetScreenRect();
            const wxPoint middle = frame.ScreenToClient(place.GetPosition() + place.GetSize() / 2);
            Desktop::Click(middle.x, middle.y);
            HandlePendingEvents();
        }
    };
    int shown = 0;
    app.GetServices().ShowSnippetManager = [&](SnippetManagerRequest, const wxString&) { ++shown; };
    click(wxString::FromUTF8("«"));
    for (const wxString label : {"New...", "Manage..."}) {
        const int before = shown;
        click(label);
        ASSERT_TRUE(WaitUntil([&] { return shown > before; })) << label;
        EXPECT_TRUE(Type("a b", "a b")) << label;
        EXPECT_TRUE(Press({"Escape"}, "")) << label;
    }
    EXPECT_EQ(shown, 2);
}

TEST_F(CommandLinePanelTest, TheFilterFindsEntriesThatComeMeanwhile)
{
    auto& filter = *Find<wxSearchCtrl>(*panel);
    filter.SetValue(" TARG ");
    session.Append(TranscriptKind::Result, "one");
    session.Append(TranscriptKind::Expansion, "targ norn\nouts \"a\"");
    EXPECT_EQ(Transcript(), "-> targ norn\nouts \"a\"\n");
    filter.SetValue("");
    EXPECT_TRUE(Transcript().ends_with("\none\n-> targ norn\nouts \"a\"\n")) << Transcript();
}

TEST_F(CommandLinePanelTest, ShowsTheEndOfLongReplies)
{
    std::string reply(1'000'000, 'a');
    reply.back() = 'b';
    session.Append(TranscriptKind::Result, reply);
    EXPECT_TRUE(Transcript().ends_with("aab\n"));
    EXPECT_LE(Transcript().size(), 400'000u);
    EXPECT_GT(Transcript().size(), 320'000u);
    for (int i = 0; i < 100; ++i)
        session.Append(TranscriptKind::Result, std::string(10'000, 'c'));
    session.Append(TranscriptKind::Result, "d");
    EXPECT_TRUE(Transcript().ends_with("cc\nd\n"));
    EXPECT_LE(Transcript().size(), 400'000u);

    session.ClearTranscript();
    EXPECT_EQ(Transcript(), session.GetTranscript().front().text + '\n');
}

} // namespace
