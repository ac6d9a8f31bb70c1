#include "app/IDEFrame.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "editor/NavigationPanel.h"
#include "editor/ScriptEditors.h"
#include "support/Gui.h"
#include "ui/CommandIds.h"

#include <gtest/gtest.h>
#include <wx/treectrl.h>

namespace {

class PanesTest : public testing::Test
{
protected:
    PanesTest()
    {
        frame.Show();
        HandlePendingEvents();
    }
    ~PanesTest() override
    {
        frame.Destroy();
        HandlePendingEvents();
    }

    /// Does what a menu item does.
    void Choose(int id)
    {
        wxCommandEvent event(wxEVT_MENU, id);
        frame.ProcessWindowEvent(event);
        HandlePendingEvents();
    }

    Preferences preferences;
    IDEFrame& frame = *new IDEFrame(preferences);
    IAppFrame& app = frame;
};

TEST_F(PanesTest, TheOutlineFollowsTheScriptInFront)
{
    const auto& tree = dynamic_cast<wxTreeCtrl&>(*GetNavigationPanel(app)->GetChildren()[0]);
    CaosEditorPanel* first = CreateEditorWithContent(app, "a", "iscr\niscr", -1, -1, -1, -1, true);
    CaosEditorPanel* second = CreateEditorWithContent(app, "b", "rscr", -1, -1, -1, -1, true);
    EXPECT_TRUE(WaitUntil([&] { return tree.GetCount() == 1; }));
    ActivateEditor(app, first);
    EXPECT_EQ(tree.GetCount(), 2u);
    RemoveEditor(app, first);
    EXPECT_EQ(tree.GetCount(), 1u);
    RemoveEditor(app, second);
    EXPECT_EQ(tree.GetCount(), 0u);
}

TEST_F(PanesTest, APaneComesAndGoesWithoutTakingTheFocus)
{
    CaosEditorPanel* editor = CreateNewEditor(app, "a", true);
    HandlePendingEvents();
    EXPECT_FALSE(IsNavigationVisible(app));
    Choose(ID_ViewNavigation);
    EXPECT_TRUE(IsNavigationVisible(app));
    EXPECT_TRUE(GetNavigationPanel(app)->IsShownOnScreen());
    EXPECT_EQ(wxWindow::FindFocus(), &editor->GetTextControl());
    ToggleNavigation(app);
    EXPECT_FALSE(IsNavigationVisible(app));
}

} // namespace
