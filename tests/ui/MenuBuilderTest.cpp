#include "ui/MenuBuilder.h"

#include "core/ThemeColors.h"
#include "support/Desktop.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/SampleDocument.h"
#include "support/ShownWindow.h"
#include "toolkit/StyledText.h"
#include "ui/CommandIds.h"
#include "ui/Shortcuts.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/stc/stc.h>
#include <wx/textctrl.h>
#include <wx/toolbar.h>
#include <wx/uiaction.h>

#include <memory>

namespace {

wxString Text(const wxMenuBar& bar, int id)
{
    const wxMenuItem* item = bar.FindItem(id);
    return item ? item->GetItemLabelText() : wxString("(missing)");
}

/// A window that holds documents of these titles, the last in front.
struct WindowWithDocuments : FakeAppFrame
{
    explicit WindowWithDocuments(const std::vector<wxString>& titles)
    {
        frame = new wxFrame(nullptr, wxID_ANY, "Documents");
        for (const wxString& title : titles)
            AddDocument(*new SampleDocument(frame, title), true);
    }
    ~WindowWithDocuments() override { frame->Destroy(); }
};

TEST(MenuBuilderTest, TheInjectMenuFollowsTheGame)
{
    const std::unique_ptr<wxMenuBar> bar(MenuBuilder::CreateMenuBar(false, GameVersion::CreaturesVillage));
    EXPECT_TRUE(bar->IsChecked(ID_GameVillage));
    EXPECT_FALSE(bar->FindItem(ID_WindowCascade));
    const int position = bar->FindMenu("Inject");
    const wxMenu* sections = bar->GetMenu(position);
    EXPECT_EQ(sections->GetMenuItemCount(), 5u);

    MenuBuilder::UpdateMenuForGame(bar.get(), GameVersion::Creatures2);
    EXPECT_EQ(bar->GetMenu(position), sections) << "a menu that the user may have open goes only when it must";
    MenuBuilder::UpdateMenuForGame(bar.get(), GameVersion::Creatures1);
    EXPECT_TRUE(bar->IsChecked(ID_GameCreatures1));
    EXPECT_EQ(bar->GetMenu(position)->GetMenuItemCount(), 1u);
    EXPECT_EQ(Text(*bar, ID_InjectScript), "Inject Script");
}

TEST(MenuBuilderTest, ChoosingTheMarkedItemRunsItsCommandAgain)
{
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Games");
    frame.SetMenuBar(MenuBuilder::CreateMenuBar(false, GameVersion::Creatures3));
    int count = 0;
    frame.Bind(
        wxEVT_MENU, [&](wxCommandEvent&) { ++count; }, ID_GameCreatures3);
    for (int i = 0; i < 2; ++i)
        gtk_menu_item_activate(GTK_MENU_ITEM(frame.GetMenuBar()->FindItem(ID_GameCreatures3)->GetMenuItem()));
    EXPECT_EQ(count, 2);
    frame.Destroy();
}

TEST(MenuBuilderTest, RecentFilesShowTheirNamesWhole)
{
    const std::unique_ptr<wxMenuBar> bar(MenuBuilder::CreateMenuBar(false, GameVersion::Creatures3));
    EXPECT_EQ(Text(*bar, ID_RecentClear), "No Recent Files");
    EXPECT_FALSE(bar->IsEnabled(ID_RecentClear));

    MenuBuilder::UpdateRecentFilesMenu(bar.get(), {"/a/salt & pepper.cos", "/b/tab\tin name.cos", "/c/c", "/d", "/e",
                                                   "/f", "/g", "/h", "/i", "/j/last.cos"});
    EXPECT_EQ(Text(*bar, ID_RecentFirst), "1  salt & pepper.cos");
    EXPECT_EQ(Text(*bar, ID_RecentFirst + 1), "2  tab in name.cos");
    EXPECT_EQ(bar->FindItem(ID_RecentLast)->GetItemLabel(), "1&0  last.cos");
    EXPECT_EQ(Text(*bar, ID_RecentClear), "Clear Recent Files");
    EXPECT_TRUE(bar->IsEnabled(ID_RecentClear));
}

TEST(MenuBuilderTest, ListsTheOpenDocuments)
{
    const std::unique_ptr<wxMenuBar> bar(MenuBuilder::CreateMenuBar(true, GameVersion::Creatures3));
    const WindowWithDocuments window({"first", "", "a&b.cos"});
    MenuBuilder::UpdateWindowMenu(bar.get(), window);
    EXPECT_EQ(Text(*bar, ID_WindowFirst), "first");
    EXPECT_FALSE(bar->FindItem(ID_WindowFirst + 1));
    EXPECT_EQ(Text(*bar, ID_WindowFirst + 2), "a&b.cos");
    EXPECT_TRUE(bar->IsChecked(ID_WindowFirst + 2));
    EXPECT_TRUE(bar->FindItem(ID_WindowCascade));
}

TEST(MenuBuilderTest, NamesAnEngineByTheEndOfItsFolder)
{
    CreatureConnection::EngineInstance engine;
    engine.name = "Salt & Pepper";
    engine.directory = "/games/Docking Station/";
    engine.available = true;
    EXPECT_EQ(MenuBuilder::EngineInstanceLabel(engine, false), "Salt && Pepper - games/Docking Station");
    engine.name.clear();
    engine.available = false;
    EXPECT_EQ(MenuBuilder::EngineInstanceLabel(engine, true),
              "Creatures Evolution Engine - /games/Docking Station/ (unavailable)");
}

/// A window with menus and eight documents, and the caret in a script.
class MenuKeysTest : public testing::Test
{
protected:
    MenuKeysTest()
    {
        frame.Bind(wxEVT_MENU, [this](wxCommandEvent& event) { commands.push_back(event.GetId()); });
        StyledText::SetUp(text, ThemeColors::Get());
        ShowWindow(frame);
        text.SetFocus();
        EXPECT_TRUE(WaitUntil([this] { return frame.IsActive() && text.HasFocus(); }));
    }
    ~MenuKeysTest() override
    {
        Shortcuts::SetOverrides({});
        frame.SetEvtHandlerEnabled(false); // for keys that come late
        frame.Destroy();
    }

    void SetUpMenus()
    {
        const WindowWithDocuments documents(std::vector<wxString>(8, "document"));
        frame.SetMenuBar(MenuBuilder::CreateMenuBar(false, GameVersion::Creatures3));
        MenuBuilder::UpdateWindowMenu(frame.GetMenuBar(), documents);
        MenuBuilder::InstallExtraAccelerators(frame);
        HandlePendingEvents();
    }

    static void Press(const wxString& accelerator)
    {
        const auto keys = Shortcuts::Parse(accelerator, 0);
        const int flags = keys->GetFlags();
        const int modifiers = (flags & wxACCEL_CTRL ? wxMOD_CONTROL : 0) | (flags & wxACCEL_SHIFT ? wxMOD_SHIFT : 0) |
                              (flags & wxACCEL_ALT ? wxMOD_ALT : 0);
        wxUIActionSimulator().Char(keys->GetKeyCode(), modifiers);
    }

    /// The command that the keys trigger; none when the text takes them.
    int CommandOf(const wxString& accelerator)
    {
        commands.clear();
        Press(accelerator);
        return WaitUntil([this] { return !commands.empty(); }) ? commands.front() : wxID_NONE;
    }

    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Menus", wxDefaultPosition, wxSize(700, 400));
    wxStyledTextCtrl& text = *new wxStyledTextCtrl(&frame);
    std::vector<int> commands; ///< in the order in which they came
};

TEST_F(MenuKeysTest, AllShortcutsWorkWhileTheCaretIsInAText)
{
    SetUpMenus();
    auto* line = new wxTextCtrl(&frame, wxID_ANY, "bell");
    auto* lines = new wxTextCtrl(&frame, wxID_ANY, "bell", wxPoint(0, 100), wxDefaultSize, wxTE_MULTILINE);
    for (wxWindow* control : std::initializer_list<wxWindow*>{&text, line, lines}) {
        control->SetFocus();
        for (const ShortcutDef& definition : Shortcuts::Definitions()) {
            const wxString keys = definition.defaultAccelerator;
            const bool isEditing = definition.commandId >= wxID_LOWEST && definition.commandId <= wxID_HIGHEST;
            if (keys.empty() || isEditing || definition.commandId == ID_InjectScript)
                continue;
            EXPECT_EQ(CommandOf(keys), definition.commandId)
                << definition.key << " in a " << control->GetClassInfo()->GetClassName();
        }
    }
    EXPECT_EQ(line->GetValue() + lines->GetValue(), "bellbell");
}

TEST_F(MenuKeysTest, ShortcutsWithSignsWorkWithARussianKeyboard)
{
    const Desktop::KeyboardLayout russian("ru,us");
    SetUpMenus();
    Desktop::Press({"ctrl+59"}); // The number is the place of the comma.
    EXPECT_TRUE(WaitUntil([this] { return !commands.empty(); }));
    EXPECT_EQ(commands, std::vector<int>{wxID_PREFERENCES});
}

TEST_F(MenuKeysTest, SecondKeysGiveWayToTheUsersOwn)
{
    SetUpMenus();
    EXPECT_EQ(CommandOf("Ctrl+Shift+="), ID_ViewZoomIn);
    Shortcuts::SetOverrides({{"file.saveAll", "Ctrl+Shift+="}});
    SetUpMenus();
    EXPECT_EQ(CommandOf("Ctrl+Shift+="), ID_FileSaveAll);
    EXPECT_EQ(CommandOf("Ctrl+Shift+Z"), wxID_REDO);
}

TEST_F(MenuKeysTest, KeysThatTheUserChoseNoLongerEdit)
{
    Shortcuts::SetOverrides(
        {{"scriptorium.fetch", "Ctrl+Delete"}, {"file.saveAll", "Ctrl+Home"}, {"file.closeAll", "Ctrl+Up"}});
    SetUpMenus();
    EXPECT_EQ(CommandOf("Ctrl+Delete"), ID_ScriptoriumFetch);
    EXPECT_EQ(CommandOf("Ctrl+Home"), ID_FileSaveAll);
    EXPECT_EQ(CommandOf("Ctrl+Up"), ID_FileCloseAll);
}

TEST_F(MenuKeysTest, ACommandWithoutKeysGetsNoneFromTheToolkit)
{
    Shortcuts::SetOverrides({{"edit.find", ""}});
    SetUpMenus();
    Press("Ctrl+Q");
    Press("Ctrl+F");
    Press("Ctrl+N");
    EXPECT_TRUE(WaitUntil([this] { return !commands.empty(); }));
    EXPECT_EQ(commands, std::vector<int>{ID_FileNew});
}

} // namespace
