// What the editor tells and offers about a word: popups, the menu and clicks.

#include "EditorTest.h"
#include "editor/ClickNavigation.h"
#include "editor/EditorMenu.h"
#include "editor/HoverHelp.h"
#include "editor/HoverPopup.h"
#include "editor/NavigationPanel.h"
#include "support/RecordingBrowser.h"
#include "ui/CommandIds.h"

#include <wx/menu.h>
#include <wx/timer.h>
#include <wx/uiaction.h>

namespace {

// Sends events straight to the text control or the menu, so that their handlers have run when a
// helper returns. What comes later through the event loop is awaited with WaitUntil.
class EditorHelpTest : public EditorTest
{
protected:
    EditorHelpTest()
    {
        const std::filesystem::path data = std::filesystem::path(VELK_SOURCE_DIR) / "data/c3";
        // The reference is built from the command table, which the constructor of the base class
        // has loaded by now.
        app.reference.LoadFromSyntax(app.syntax);
        app.valueDecodeInfo.Load(GameVersion::Creatures3, [&](const std::string& name) { return data / name; });
        app.activeDocument = &editor;
        text.SetFocus();
        // Places in the text are turned into pixels below, so the window must have its final
        // layout first. More than ten visible lines show that it has been sized.
        WaitUntil([&] { return frame.IsActive() && text.HasFocus() && text.LinesOnScreen() > 10; });
    }

    // Finds the first occurrence. To reach a later one, tests pass more of the text, such as
    // "fred\ndoif" for the label after subr. The index counts characters but serves as a position
    // in bytes, so scripts with such words must be ASCII.
    int Find(const wxString& word) const { return static_cast<int>(text.GetText().Find(word)); }

    /// Lets the pointer rest on a word.
    void RestOn(const wxString& word)
    {
        // The point of a position is the top left corner of its character. The offset moves it
        // inside, so that the hit doesn't fall on the border between two characters.
        const wxPoint point = text.PointFromPosition(Find(word)) + wxPoint(3, 5);
        text.WarpPointer(point.x, point.y);
        // An event made by hand spares the wait for the dwell time. The real pointer was moved
        // there first, because a popup closes when the pointer is elsewhere.
        wxStyledTextEvent event(wxEVT_STC_DWELLSTART);
        event.SetX(point.x);
        event.SetY(point.y);
        text.ProcessWindowEvent(event);
    }

    bool IsPopupShown() const
    {
        const wxWindowList& children = editor.GetChildren();
        // Call tips belong to the text control and are not found here, so tests can tell the two
        // kinds of help apart.
        return std::any_of(children.begin(), children.end(),
                           [](wxWindow* child) { return dynamic_cast<HoverPopup*>(child) && child->IsShown(); });
    }

    void Click(const wxString& word, bool control, bool alt)
    {
        wxMouseEvent event(wxEVT_LEFT_DOWN);
        event.SetPosition(text.PointFromPosition(Find(word)) + wxPoint(3, 5));
        event.SetControlDown(control);
        event.SetAltDown(alt);
        event.SetEventObject(&text);
        text.ProcessWindowEvent(event);
    }

    /// The items above the editing commands, "-" between the groups and "!" before disabled ones.
    wxString MenuAt(const wxString& word)
    {
        wxString labels;
        const std::unique_ptr<wxMenu> menu = editor.Menu().Build(Find(word));
        for (const wxMenuItem* item : menu->GetMenuItems()) {
            // Cut is the first of the editing commands, which are the same wherever the menu
            // opens.
            if (item->GetId() == wxID_CUT)
                break;
            labels += item->IsSeparator() ? "- " : (item->IsEnabled() ? "" : "!") + item->GetItemLabelText() + " ";
        }
        return labels;
    }

    void Choose(const wxString& word, const wxString& label)
    {
        // The menu is built but not shown, since showing it would block until somebody closes it.
        // Its handler gets the command directly, and work that the command posts is done before
        // returning.
        const std::unique_ptr<wxMenu> menu = editor.Menu().Build(Find(word));
        const int id = menu->FindItem(label);
        ASSERT_NE(id, wxNOT_FOUND) << label;
        wxCommandEvent event(wxEVT_MENU, id);
        menu->ProcessEvent(event);
        HandlePendingEvents();
    }
};

TEST_F(EditorHelpTest, PopupGoesAwayWithTheNextKey)
{
    Load("attr 198\nbhvr 3");
    RestOn("198");
    EXPECT_TRUE(IsPopupShown());
    // The popup must leave the focus in the text, or the next key wouldn't reach the handler that
    // closes it.
    EXPECT_TRUE(text.HasFocus());

    wxKeyEvent key(wxEVT_KEY_DOWN);
    key.SetEventObject(&text);
    text.ProcessWindowEvent(key);
    EXPECT_FALSE(IsPopupShown());
}

TEST_F(EditorHelpTest, PopupGoesAwayWithThePointer)
{
    Load("attr 198\n\n\n\n\n\n\n\n\n\n\n\nbhvr 3");
    RestOn("attr");
    EXPECT_TRUE(IsPopupShown());
    text.WarpPointer(500, 5);
    EXPECT_TRUE(WaitUntil([&] { return !IsPopupShown(); }));
}

TEST_F(EditorHelpTest, ErrorsComeFirstAndSettingsCount)
{
    Load("*#VAR ov00 -|- hunger\nattr 198 nonsense\nsetv ov00 1");
    RestOn("nonsense");
    EXPECT_TRUE(text.CallTipActive());
    EXPECT_FALSE(IsPopupShown());
    // Without this, the tip of the error would still be active and the next check would pass
    // whatever happened.
    text.CallTipCancel();
    // The longer text skips the description in the first line, where ov00 is followed by a dash,
    // and finds the word after setv.
    RestOn("ov00 1");
    EXPECT_TRUE(text.CallTipActive());
    text.CallTipCancel();

    preferences.decodeOnHover = preferences.referenceOnHover = preferences.variableDescriptionsOnHover = false;
    for (const char* word : {"ov00 1", "198", "attr"}) {
        RestOn(word);
        EXPECT_FALSE(IsPopupShown() || text.CallTipActive()) << word;
    }
}

TEST_F(EditorHelpTest, MenuFitsThePlace)
{
    // Actions that do nothing are enough, as the test reads the menu and chooses nothing from it.
    for (const int command : {ID_HelpValues, ID_ScriptoriumFindReferences})
        app.GetCommands().Add(command, [] {});
    Load("*# c1\n* note\nattr 3\nnew: simp 1 2 3 \"x\" 1 0 0\ngsub fred\nsubr fred\ndoif va00 eq 1\nendi\n"
         "scrp 2 15 1000 9\nendm");
    struct Case
    {
        wxString word;
        wxString menu;
    };
    // The first "fred" stands after gsub and leads to the label, while the second is the label and
    // leads back to the first gsub. A word in a plain comment gets no items of its own.
    const Case cases[] = {
        {"c1", "Open CAOS2PRAY in Wiki - "},
        {"note", ""},
        {"3", "Decode ATTR Value '3' Show ATTR in Value Reference - "},
        {"simp", "!Look Up 'NEW: SIMP' Open 'NEW: SIMP' in Wiki - Find All References to 1 2 3 - "},
        {"fred", "Go to SUBR FRED - "},
        {"fred\ndoif", "Go to First GSUB FRED - "},
        {"endi", "!Look Up 'ENDI' Open 'ENDI' in Wiki - Go to Matching Block (ENDI) - "},
    };
    for (const Case& c : cases)
        EXPECT_EQ(MenuAt(c.word), c.menu) << c.word;
}

TEST_F(EditorHelpTest, MenuNamesScriptsAndClassifiers)
{
    app.panes = {new NavigationPanel(&frame, app)};
    Load("enum 2 15 1000\nnext\nscrp 2 15 1000 9\nendm\nscrp 3 -1 2 1\nendm");
    // The first 15 is in the enum line, which has three numbers and so can name a classifier but
    // no script.
    EXPECT_TRUE(MenuAt("15").EndsWith(" - Define Classifier 2 15 1000... - "));
    EXPECT_TRUE(MenuAt("scrp").EndsWith(" - Define Classifier 2 15 1000... Define Script 2 15 1000 9... - "));
    EXPECT_FALSE(MenuAt("-1").Contains("Define Script"));
}

TEST_F(EditorHelpTest, MenuAndClicksJump)
{
    Load("gsub fred\ndoif va00 eq 1\nelse\nendi\nsubr fred\n");
    Choose("fred", "Go to SUBR FRED");
    EXPECT_EQ(text.GetCurrentPos(), Find("subr"));
    // The jump goes to the next part of the block, here else and not endi. From endi, the click
    // below goes back to else as well.
    Choose("doif", "Go to Matching Block (DOIF)");
    EXPECT_EQ(text.GetCurrentPos(), Find("else"));
    Click("subr", true, false);
    EXPECT_EQ(text.GetCurrentPos(), Find("gsub"));
    Click("endi", true, false);
    EXPECT_EQ(text.GetCurrentPos(), Find("else"));
    // With Alt instead of Control, a click shows help and leaves the caret where the last jump put
    // it.
    Click("doif", false, true);
    EXPECT_TRUE(IsPopupShown());
    EXPECT_EQ(text.GetCurrentPos(), Find("else"));
}

TEST_F(EditorHelpTest, ARightClickTakesTheCaretAlongButLeavesASelectionUnderIt)
{
    Load("inst\nstop\nover");
    const auto click = [&](const wxString& word) {
        wxTimer hand;
        // The handler of the right click doesn't return while the menu is open, so a timer has to
        // close it. It repeats every 50 ms, so an Escape that comes before the menu does no harm.
        hand.Bind(wxEVT_TIMER, [](wxTimerEvent&) { wxUIActionSimulator().Char(WXK_ESCAPE); });
        hand.Start(50);
        wxMouseEvent event(wxEVT_RIGHT_DOWN);
        event.SetPosition(text.PointFromPosition(Find(word)) + wxPoint(2, 5));
        event.SetEventObject(&text);
        text.ProcessWindowEvent(event); // returns when the menu is closed
    };
    click("stop");
    EXPECT_EQ(text.GetCurrentPos(), Find("stop"));
    text.SetSelection(Find("inst"), Find("over"));
    click("stop");
    EXPECT_EQ(text.GetSelectedText(), "inst\nstop\n");
    // The selection ends where "over" begins, so this word lies outside it and the click has to
    // clear it.
    click("ver");
    EXPECT_EQ(text.GetSelectedText(), "");
    EXPECT_EQ(text.GetCurrentPos(), Find("ver"));
}

TEST_F(EditorHelpTest, OpensTheWiki)
{
    const RecordingBrowser browser;
    preferences.wikiUrlTemplate = "https://wiki.test/?page=%s";
    Load("new: simp 1 2 3 \"x\" 1 0 0");
    Choose("simp", "Open 'NEW: SIMP' in Wiki");
    EXPECT_TRUE(WaitUntil([&] { return !browser.Opened().empty(); }));
    // The blank in the command's name becomes an underscore in the address.
    EXPECT_EQ(browser.Opened(), "https://wiki.test/?page=NEW:_SIMP\n");
}

} // namespace
