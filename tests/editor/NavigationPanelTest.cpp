/*
 * Gives editors to the outline and compares the tree as text. Open makes an editor with a script,
 * SetEditor hands it to the panel, and Visible writes out the items in view, so one string covers
 * names, order, folds and the selection. In between, the tests change the script, the names or the
 * editor, or hide the pane.
 */
#include "editor/NavigationPanel.h"

#include "editor/CaosEditorPanel.h"
#include "editor/ScriptEditors.h"
#include "support/EditorAppFrame.h"
#include "support/Gui.h"
#include "support/Trees.h"

#include <gtest/gtest.h>
#include <wx/stc/stc.h>

namespace {

/// A main window that may hide its panes.
class HidingAppFrame : public EditorAppFrame
{
public:
    bool IsPaneShown(const Pane&) const override { return arePanesShown; }

    bool arePanesShown = true;
};

/// The outline beside some editors.
class NavigationPanelTest : public testing::Test
{
protected:
    NavigationPanelTest()
    {
        app.classifierNames.Reset(GameVersion::Creatures3);
        // Added after Reset, which sets up the names for the game, so that one classifier has a
        // name known to the tests.
        app.classifierNames.speciesNames[{2, 15, 1000}] = "Catalogue";
        panel.SetSize(300, 400);
    }

    CaosEditorPanel& Open(const wxString& text)
    {
        CaosEditorPanel& editor = *CreateNewEditor(app, "script", true);
        editor.SetContent(text, false);
        return editor;
    }

    /// The items that the user can see, one a line, children after a blank. The selected one has a star.
    std::string Visible()
    {
        std::string text;
        // A tree without a root gives an empty string. The root itself isn't written, since the
        // list starts with its children.
        if (tree.GetRootItem().IsOk())
            AddVisible(tree.GetRootItem(), {}, text);
        return text;
    }

    void AddVisible(const wxTreeItemId& parent, const std::string& indent, std::string& text)
    {
        wxTreeItemIdValue cookie;
        for (wxTreeItemId item = tree.GetFirstChild(parent, cookie); item.IsOk(); item = tree.GetNextSibling(item)) {
            text += indent + tree.GetItemText(item).utf8_string() + (item == tree.GetSelection() ? "*\n" : "\n");
            // The children of a folded item are left out, which is how the tests see whether it is
            // folded.
            if (tree.IsExpanded(item))
                AddVisible(item, indent + ' ', text);
        }
    }

    wxTreeItemId Item(int index) const { return TopItem(tree, index); }

    void Activate(const wxTreeItemId& item)
    {
        wxTreeEvent event(wxEVT_TREE_ITEM_ACTIVATED, &tree, item);
        tree.ProcessWindowEvent(event);
    }

    HidingAppFrame app;
    NavigationPanel& panel = *new NavigationPanel(app.frame, app);
    // Relies on the tree being the first child of the panel. The cast throws if it is something
    // else.
    wxTreeCtrl& tree = dynamic_cast<wxTreeCtrl&>(*panel.GetChildren()[0]);
};

// The removal script comes before the install script, and the two scripts of 2 15 1000 have
// another between them. The outline has to sort and group them.
constexpr const char* kScript = "rscr\niscr\nscrp 2 15 1000 1\nsubr Move\nendm\nscrp 3 1 1 1000\nscrp 2 15 1000 1";

TEST_F(NavigationPanelTest, ShowsTheScriptsUnderTheirNames)
{
    panel.SetEditor(&Open(kScript));
    // A script's subroutines start folded away under it, so the label appears after ExpandAll.
    EXPECT_EQ(Visible(), "Install Script\nCatalogue - 2 15 1000\n 1 - Activate 1\n 1 - Activate 1\n3 1 1\n 1000\n"
                         "Removal Script\n");
    tree.ExpandAll();
    EXPECT_TRUE(Visible().find("  subr MOVE\n") != std::string::npos);

    panel.InsertOrUpdateDefinition({ScriptDefinition::Class, {2, 15, 1000, 0}, "Robot"});
    panel.InsertOrUpdateDefinition({ScriptDefinition::Script, {3, 1, 1, 1000}, "Own"});
    // The new names must not fold the tree again: the label is still in view. A class is named in
    // its heading, a script in its own item.
    EXPECT_EQ(Visible(), "Install Script\nRobot - 2 15 1000\n 1 - Activate 1\n  subr MOVE\n 1 - Activate 1\n3 1 1\n"
                         " 1000 - Own\nRemoval Script\n");
}

TEST_F(NavigationPanelTest, FollowsTheTextAndKeepsTheFocusThere)
{
    CaosEditorPanel& editor = Open(kScript);
    panel.SetEditor(&editor);
    // Selects the second of two items with the same label. The star must still be on that one
    // after the text above it has grown.
    tree.SelectItem(tree.GetLastChild(Item(1)));
    tree.Collapse(Item(2));
    editor.GetTextControl().SetFocus();
    HandlePendingEvents();
    editor.GetTextControl().InsertText(0, "scrp 9 9 9 9\nendm\n");
    ASSERT_TRUE(WaitUntil([&] { return Visible().find("9 9 9\n") != std::string::npos; }));
    // The new classifier stands where its script is in the text and arrives folded, and 3 1 1
    // stays folded as the user left it.
    EXPECT_EQ(Visible(), "Install Script\n9 9 9\nCatalogue - 2 15 1000\n 1 - Activate 1\n 1 - Activate 1*\n3 1 1\n"
                         "Removal Script\n");
    EXPECT_EQ(wxWindow::FindFocus(), &editor.GetTextControl());
}

TEST_F(NavigationPanelTest, LeadsToTheLine)
{
    CaosEditorPanel& editor = Open(kScript);
    panel.SetEditor(&editor);
    HandlePendingEvents();
    Activate(Item(2));
    EXPECT_EQ(editor.GetTextControl().GetCurrentLine(), 5);
    EXPECT_EQ(wxWindow::FindFocus(), &editor.GetTextControl());
}

TEST_F(NavigationPanelTest, RemembersHowEachOutlineWasLeft)
{
    CaosEditorPanel& first = Open(kScript);
    panel.SetEditor(&first);
    tree.Collapse(Item(1));
    tree.SelectItem(Item(2));
    const std::string left = Visible();
    panel.SetEditor(&Open("iscr"));
    EXPECT_EQ(Visible(), "Install Script\n");
    panel.SetEditor(nullptr);
    EXPECT_EQ(Visible(), "");
    panel.SetEditor(&first);
    EXPECT_EQ(Visible(), left);
}

TEST_F(NavigationPanelTest, IsUpToDateWhenItComesUp)
{
    // The flag has to be set first, so that the panel already gets the new answer if it asks
    // whether it is shown.
    const auto show = [this](bool isShown) {
        app.arePanesShown = isShown;
        panel.OnShown(isShown);
    };
    CaosEditorPanel& first = Open("scrp 2 15 1000 1\nscrp 3 1 1 1000");
    CaosEditorPanel& second = Open("scrp 1 2 3 0");
    panel.SetEditor(&first);
    tree.Collapse(Item(0));
    show(false);
    // Changing editors while hidden must not overwrite how the first outline was left, which is
    // checked further down.
    panel.SetEditor(&second);
    panel.SetEditor(&first);
    panel.SetEditor(&second);
    EXPECT_EQ(Visible(), ""); // Nobody sees it, so no script was read.
    show(true);
    EXPECT_EQ(Visible(), "1 2 3\n 0 - Deactivate\n");

    panel.SetEditor(&first);
    // The first classifier is still folded, as it was before the pane was hidden.
    EXPECT_EQ(Visible(), "Catalogue - 2 15 1000\n3 1 1\n 1000\n");
    show(false);
    // The script and the name change while the pane is hidden, so both must be read again when it
    // comes up. The fold is kept although the heading now reads differently.
    first.SetContent("scrp 2 15 1000 1\nscrp 4 1 1 1", false);
    app.classifierNames.speciesNames[{2, 15, 1000}] = "Machine"; // as another game has it
    show(true);
    EXPECT_EQ(Visible(), "Machine - 2 15 1000\n4 1 1\n");
}

TEST_F(NavigationPanelTest, UnfoldsAScriptThatIsLoadedLater)
{
    // The outline is first built from an empty script. That must not count as one the user has
    // folded, so the script loaded later shows unfolded.
    CaosEditorPanel& editor = Open("");
    panel.SetEditor(&editor);
    editor.SetContent("scrp 1 2 3 0", false);
    panel.RefreshTree();
    EXPECT_EQ(Visible(), "1 2 3\n 0 - Deactivate\n");
}

TEST_F(NavigationPanelTest, ForgetsAnEditorThatCloses)
{
    CaosEditorPanel& editor = Open(kScript);
    panel.SetEditor(&editor);
    RemoveEditor(app, &editor);
    // The panel still points at nothing but itself here: the tree is empty, and a definition is
    // turned down with false because there is no editor to write it to.
    EXPECT_EQ(Visible(), "");
    EXPECT_FALSE(panel.InsertOrUpdateDefinition({ScriptDefinition::Class, {1, 1, 1, 0}, "x"}));
}

TEST_F(NavigationPanelTest, ANameIsOneStepForUndo)
{
    CaosEditorPanel& editor = Open("*#class 2,15,1000 -old\nstop");
    panel.SetEditor(&editor);
    panel.InsertOrUpdateDefinition({ScriptDefinition::Class, {2, 15, 1000, 0}, "new"});
    // The old line is found despite its commas and small letters, and is replaced in the usual
    // form instead of a second one being added.
    EXPECT_EQ(editor.GetText(), "*#CLASS 2 15 1000 - new\nstop");
    EXPECT_TRUE(editor.IsModified());
    // A single undo must bring back the old line exactly, with its own spelling.
    editor.GetTextControl().Undo();
    EXPECT_EQ(editor.GetText(), "*#class 2,15,1000 -old\nstop");
}

} // namespace
