#include "live/AgentInspectorPanel.h"
#include "live/DebugMonitorPanel.h"
#include "support/ConnectedAppFrame.h"
#include "support/Controls.h"
#include "support/Desktop.h"
#include "support/DialogAnswers.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"
#include "toolkit/StyledText.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/menu.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

/// A window that holds one pane, and is connected to a community edition.
class PaneAppFrame : public ConnectedAppFrame
{
public:
    bool HasContextTagSupport() const override { return true; }
};

template<typename Kind>
class PaneTest : public testing::Test
{
protected:
    PaneTest()
    {
        app.panes.push_back(&pane);
        pane.SetSize(app.frame->GetClientSize());
        HandlePendingEvents();
        pane.OnShown(true);
    }

    bool HasReceived(const std::string& script) { return testing::Value(app.standIn.Scripts(), Contains(script)); }

    PrivateHome home;
    PaneAppFrame app;
    Kind& pane = *new Kind(app.frame, app);
};

class DebugMonitorTest : public PaneTest<DebugMonitorPanel>
{
protected:
    std::string Text() { return StyledText::GetBytes(view); }
    bool WaitForText(const std::string& text)
    {
        WaitUntil([&] { return Text() == text; });
        EXPECT_EQ(Text(), text);
        return Text() == text;
    }
    void Write(const std::string& line)
    {
        app.standIn.WithWorld([&](StandInWorld& world) { world.debugLines.push_back(line); });
    }
    void DoubleClick(int line)
    {
        for (const auto& type : {wxEVT_LEFT_DCLICK, wxEVT_LEFT_UP}) {
            wxMouseEvent event(type);
            event.SetPosition(view.PointFromPosition(view.PositionFromLine(line)) + wxPoint(5, 5));
            event.SetEventObject(&view);
            view.ProcessWindowEvent(event);
        }
        HandlePendingEvents();
    }

    wxStyledTextCtrl& view = *FindAll<wxStyledTextCtrl>(pane).front();
    wxTextCtrl& filter = *FindAll<wxTextCtrl>(pane).front();
    wxButton& toBottom = *FindAll<wxButton>(pane).back();
};

TEST_F(DebugMonitorTest, ShowsWhatScriptsWriteAndFiltersIt)
{
    ASSERT_TRUE(WaitForText("Boing\nThe world is loaded"));
    filter.SetValue("BOI");
    EXPECT_EQ(Text(), "Boing");
    Write("[2 21 5 1 3] boiling");
    Write("[2 21 5 1 3] cold");
    ASSERT_TRUE(WaitForText("Boing\nboiling"));
    filter.Clear();
    EXPECT_EQ(Text(), "Boing\nThe world is loaded\nboiling\ncold");
}

TEST_F(DebugMonitorTest, LeadsToTheScriptThatWroteALine)
{
    ASSERT_TRUE(WaitForText("Boing\nThe world is loaded"));
    DoubleClick(1);
    EXPECT_TRUE(GetEditors(app).empty());
    DoubleClick(0);
    ASSERT_TRUE(WaitUntil([this] { return !GetEditors(app).empty(); }));
    CaosEditorPanel& editor = *GetEditors(app).front();
    EXPECT_EQ(editor.Origin().GetKey(), (ScriptKey{2, 15, 1000, 9}));
    wxStyledTextCtrl& text = editor.GetTextControl();
    EXPECT_THAT(StyledText::GetLine(text, text.GetCurrentLine()), HasSubstr("outs \"Boing\""));
}

TEST_F(DebugMonitorTest, OpensNothingInPlaceOfAScriptThatIsGone)
{
    ASSERT_TRUE(WaitForText("Boing\nThe world is loaded"));
    app.standIn.WithWorld([](StandInWorld& world) { world.scripts.clear(); });
    DoubleClick(0);
    ASSERT_TRUE(WaitUntil([this] { return !app.errors.empty(); }));
    EXPECT_THAT(app.errors, ElementsAre("Could not retrieve script source"));
    EXPECT_TRUE(GetEditors(app).empty());
}

TEST_F(DebugMonitorTest, StaysWhereTheUserHasScrolled)
{
    for (int i = 0; i < 100; ++i)
        Write("line " + std::to_string(i));
    ASSERT_TRUE(WaitUntil([this] { return view.GetLineCount() > 100; }));
    EXPECT_TRUE(WaitUntil([this] { return view.GetFirstVisibleLine() > 50; }));
    EXPECT_FALSE(toBottom.IsShown());

    ASSERT_TRUE(WaitUntil([this] {
        if (!toBottom.IsShown())
            view.SetFirstVisibleLine(10); // It may still find its size, and go to its end again.
        return toBottom.IsShown();
    }));
    Write("one more");
    ASSERT_TRUE(WaitUntil([this] { return Text().ends_with("one more"); }));
    HandlePendingEvents();
    EXPECT_EQ(view.GetFirstVisibleLine(), 10);

    wxCommandEvent click(wxEVT_BUTTON, toBottom.GetId());
    toBottom.ProcessWindowEvent(click);
    EXPECT_GT(view.GetFirstVisibleLine(), 50);
    EXPECT_FALSE(toBottom.IsShown());
}

TEST_F(DebugMonitorTest, NeverLeavesAGameTagging)
{
    const auto isTagging = [this] {
        bool tags = false;
        app.standIn.WithWorld([&](const StandInWorld& world) { tags = world.contextTags; });
        return tags;
    };
    ASSERT_TRUE(WaitUntil(isTagging));
    pane.OnShown(false);
    EXPECT_TRUE(WaitUntil([&] { return !isTagging(); }));
    pane.OnShown(true);
    ASSERT_TRUE(WaitUntil(isTagging));
    app.executor.ConfigureForGame(GameVersion::Creatures3);
    EXPECT_TRUE(WaitUntil([&] { return !isTagging(); }));
}

TEST_F(DebugMonitorTest, IgnoresRefusals)
{
    ASSERT_TRUE(WaitForText("Boing\nThe world is loaded"));
    app.standIn.ForgetRequests();
    app.standIn.Misbehave(Mishap::Refuse, 2, "dbg: poll");
    Write("expected 5 apples");
    EXPECT_TRUE(WaitForText("Boing\nThe world is loaded\nexpected 5 apples"));
}

class AgentInspectorTest : public PaneTest<AgentInspectorPanel>
{
protected:
    /// The unfolded tree: each item's text after one blank for each level above it.
    std::vector<std::string> Rows()
    {
        std::vector<std::string> rows;
        const std::function<void(const wxTreeItemId&, const std::string&)> visit = [&](const wxTreeItemId& parent,
                                                                                       const std::string& indent) {
            wxTreeItemIdValue cookie;
            for (wxTreeItemId item = tree.GetFirstChild(parent, cookie); item.IsOk(); item = tree.GetNextSibling(item))
            {
                rows.push_back(indent + tree.GetItemText(item).utf8_string());
                visit(item, indent + ' ');
            }
        };
        visit(tree.GetRootItem(), "");
        return rows;
    }
    wxTreeItemId Find(const std::string& text, wxTreeItemId parent = {})
    {
        wxTreeItemIdValue cookie;
        for (wxTreeItemId item = tree.GetFirstChild(parent.IsOk() ? parent : tree.GetRootItem(), cookie); item.IsOk();
             item = tree.GetNextSibling(item))
        {
            if (tree.GetItemText(item) == text)
                return item;
            if (const wxTreeItemId inside = Find(text, item); inside.IsOk())
                return inside;
        }
        return {};
    }

    /// Opens an item's menu and chooses a command there.
    void ChooseFromMenu(const std::string& item, const std::string& command)
    {
        const auto choose = [&](wxMenuEvent& event) {
            event.Skip();
            std::vector<std::string> keys;
            for (const wxMenuItem* entry : event.GetMenu()->GetMenuItems()) {
                if (!entry->IsSeparator())
                    keys.push_back("Down");
                if (entry->GetItemLabelText() == command)
                    break;
            }
            keys.push_back("Return");
            tree.CallAfter([keys] { Desktop::Press(keys); });
        };
        tree.Bind(wxEVT_MENU_OPEN, choose);
        wxTreeEvent event(wxEVT_TREE_ITEM_MENU, &tree, Find(item));
        tree.ProcessWindowEvent(event);
        tree.Unbind(wxEVT_MENU_OPEN, choose);
        HandlePendingEvents();
    }

    wxTreeCtrl& tree = *FindAll<wxTreeCtrl>(pane).front();
};

TEST_F(AgentInspectorTest, FollowsTheAgentsOfTheGame)
{
    ASSERT_TRUE(WaitUntil([this] { return tree.GetCount() > 1; }));
    EXPECT_THAT(Rows(), ElementsAre("Family 2", " Genus 15", "  2 15 1000", "   Agent 101", "   Agent 102", " Genus 21",
                                    "  2 21 5", "   Agent 103"));
    tree.SelectItem(Find("Agent 103"));
    tree.Expand(Find("2 15 1000"));
    const wxTreeItemId stays = Find("Agent 101");

    app.standIn.WithWorld([](StandInWorld& world) {
        world.agents.erase(world.agents.begin() + 1, world.agents.end());
        world.agents.push_back({2, 15, 1000, 7});
        world.agents.push_back({1, 2, 3, 8});
    });
    ASSERT_TRUE(WaitUntil([this] { return Find("Agent 7").IsOk(); }));
    EXPECT_THAT(Rows(), ElementsAre("Family 2", " Genus 15", "  2 15 1000", "   Agent 101", "   Agent 7", "Family 1",
                                    " Genus 2", "  1 2 3", "   Agent 8"));
    EXPECT_EQ(Find("Agent 101"), stays);
    EXPECT_TRUE(tree.IsExpanded(Find("2 15 1000")));
    EXPECT_EQ(tree.GetSelection(), Find("Family 2")) << "what is left above the selected agent";
    EXPECT_FALSE(tree.IsExpanded(Find("Family 1")));
}

TEST_F(AgentInspectorTest, KeepsTheTreeWhenTheGameRefuses)
{
    ASSERT_TRUE(WaitUntil([this] { return tree.GetCount() > 1; }));
    app.standIn.ForgetRequests();
    app.standIn.Misbehave(Mishap::Refuse);
    ASSERT_TRUE(WaitUntil([this] { return app.standIn.Scripts().size() == 2; }));
    HandlePendingEvents();
    EXPECT_TRUE(Find("Agent 103").IsOk());
}

TEST_F(AgentInspectorTest, KillsOnlyWhatTheUserHasConfirmed)
{
    ASSERT_TRUE(WaitUntil([this] { return tree.GetCount() > 1; }));
    const auto count = [this] {
        std::size_t agents = 0;
        app.standIn.WithWorld([&](const StandInWorld& world) { agents = world.agents.size(); });
        return agents;
    };
    DialogAnswers answers({wxID_NO, wxID_YES, wxID_YES});
    ChooseFromMenu("Agent 103", "Kill All of Type");
    answers.onDialog = [this] { pane.OnConnected(); }; // The game was started again while the question was open.
    ChooseFromMenu("Agent 103", "Kill All of Type");
    HandlePendingEvents();
    EXPECT_EQ(count(), 3u);
    EXPECT_THAT(app.errors, ElementsAre("Nothing was sent. The Agent Inspector shows other agents now."));

    answers.onDialog = [] {};
    ASSERT_TRUE(WaitUntil([this] { return tree.GetCount() > 1; }));
    ChooseFromMenu("Agent 103", "Kill All of Type");
    EXPECT_TRUE(WaitUntil([this] { return tree.GetCount() > 1 && !Find("Agent 103").IsOk(); }));
    EXPECT_EQ(count(), 2u);
    EXPECT_EQ(answers.texts.back(), "Confirm Kill All: Kill all agents of type 2 21 5?");
}

TEST_F(AgentInspectorTest, OpensAWatchForAnAgent)
{
    ASSERT_TRUE(WaitUntil([this] { return tree.GetCount() > 1; }));
    std::vector<int> watched;
    app.GetServices().CreateWatchWindow = [&](int family, int genus, int species, int agent) {
        watched = {family, genus, species, agent};
    };
    const auto activate = [&](const char* text) {
        wxTreeEvent event(wxEVT_TREE_ITEM_ACTIVATED, &tree, Find(text));
        tree.ProcessWindowEvent(event);
    };
    activate("Family 2");
    EXPECT_TRUE(tree.IsExpanded(Find("Family 2")));
    EXPECT_TRUE(watched.empty());
    activate("Agent 103");
    EXPECT_THAT(watched, ElementsAre(2, 21, 5, 103));
}

} // namespace
