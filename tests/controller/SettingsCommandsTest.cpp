#include "controller/SettingsCommands.h"

#include "controller/DocumentReloader.h"
#include "controller/EngineMenu.h"
#include "controller/FileChangeWatcher.h"
#include "controller/GameSession.h"
#include "core/AutoRecovery.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "support/Controls.h"
#include "support/DialogAnswers.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"
#include "toolkit/Appearance.h"
#include "ui/CommandIds.h"
#include "ui/DocumentAutosave.h"
#include "ui/MenuBuilder.h"
#include "ui/Shortcuts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/settings.h>
#include <wx/slider.h>
#include <wx/spinctrl.h>
#include <wx/stc/stc.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

namespace {

/// A window that remembers what it was asked to bring in line.
struct Window : FakeAppFrame
{
    std::vector<std::string> applied;

    void ApplyTheme() override { applied.push_back("theme"); }
    void ApplyZoom(int zoom) override { applied.push_back("zoom " + std::to_string(zoom)); }
    void ApplyEditorSettings() override
    {
        applied.push_back("editor settings");
        for (DocumentPanel* document : documents)
            document->ApplyEditorSettings();
    }
};

class SettingsCommandsTest : public testing::Test
{
protected:
    SettingsCommandsTest()
    {
        app.frame = &frame;
        Preferences::SetCurrent(&preferences);
        editor.SetTitle("toy.cos");
        editor.SetContent("doif 1 eq 1\n    stop\nendi", false);
        app.documents = {&editor};
    }
    ~SettingsCommandsTest() override
    {
        Preferences::SetCurrent(nullptr);
        Shortcuts::SetOverrides({});
        Appearance::Apply(AppTheme::System);
        app.documents.clear();
        frame.DestroyChildren(); // they use what goes with the test
        frame.Destroy();
        HandlePendingEvents();
    }

    /// What the window was asked to do after these settings changed.
    std::vector<std::string> Change(const std::function<void(Preferences&)>& change)
    {
        const Preferences before = preferences;
        change(preferences);
        settings.Apply(before);
        return std::exchange(app.applied, {});
    }

    PrivateHome home;
    Preferences preferences;
    Window app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Settings");
    CaosEditorPanel& editor = *new CaosEditorPanel(&frame, app, 0);
    GameSession game{app};
    EngineMenu engines{app, game};
    DocumentReloader reloader{app};
    FileChangeWatcher watcher{app, reloader};
    SettingsCommands settings{app, engines, watcher};
};

TEST_F(SettingsCommandsTest, TellsWhenTheSettingsCantBeSaved)
{
    std::filesystem::create_directories(FileUtil::ToNativePath(Preferences::GetConfigPath()));
    Change([](Preferences& settings) { settings.tabWidth = 2; });
    ASSERT_EQ(app.errors.size(), 1u);
    EXPECT_THAT(app.errors[0].utf8_string(), HasSubstr("couldn't be saved: "));
}

TEST_F(SettingsCommandsTest, KeepsCopiesOfEarlierChangesOnceCopiesAreWanted)
{
    preferences.autoRecovery = false;
    editor.GetTextControl().SetText("outv 1");
    DocumentAutosave::WriteAll();
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries(wxString()), SizeIs(0));
    Change([](Preferences& settings) { settings.autoRecovery = true; });
    DocumentAutosave::WriteAll();
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries(wxString()), SizeIs(1));
}

TEST_F(SettingsCommandsTest, AppliesWhatChangedAndNothingElse)
{
    EXPECT_THAT(Change([](Preferences& settings) { settings.decodeOnHover = false; }), ElementsAre());
    EXPECT_THAT(Change([](Preferences& settings) { settings.tabWidth = 2; }), ElementsAre("editor settings"));
    EXPECT_THAT(Change([](Preferences& settings) { settings.commandLineFontSize = 20; }),
                ElementsAre("editor settings"));
    EXPECT_THAT(Change([](Preferences& settings) { settings.indentUseTabs = true; }), ElementsAre("editor settings"));
    EXPECT_EQ(editor.GetText(), "doif 1 eq 1\n\t\tstop\nendi");
    EXPECT_THAT(Change([](Preferences& settings) { settings.darkColours["x"] = Colour(1, 2, 3); }),
                ElementsAre("editor settings", "theme"));
    EXPECT_THAT(Change([](Preferences& settings) { settings.theme = AppTheme::Dark; }), ElementsAre("theme"));
    EXPECT_TRUE(wxSystemSettings::GetAppearance().IsDark());
    settings.Apply(preferences, true);
    EXPECT_THAT(app.applied, ElementsAre("editor settings", "theme")) << "after the colours were reset";

    Preferences stored;
    stored.Load();
    EXPECT_FALSE(stored.decodeOnHover);
    EXPECT_EQ(stored.theme, AppTheme::Dark);
}

TEST_F(SettingsCommandsTest, TakesOverJustWhatTheDialogHas)
{
    DialogAnswers answers({wxID_OK});
    answers.onDialog = [this] {
        FindAll<wxSpinCtrl>(frame)[1]->SetValue(7);
        preferences.AddRecentFile("/handed over meanwhile.cos");
    };
    settings.OnPreferences();
    EXPECT_EQ(preferences.tabWidth, 7);
    EXPECT_THAT(preferences.recentFiles, ElementsAre("/handed over meanwhile.cos"));
    EXPECT_THAT(app.applied, ElementsAre("editor settings"));
}

TEST_F(SettingsCommandsTest, CancelLeavesEverythingAsItWas)
{
    preferences.overlayOpacity = 80;
    std::vector<int> previews;
    app.GetServices().PreviewPopupOpacity = [&](int opacity) { previews.push_back(opacity); };
    bool isReset = false;
    app.GetServices().ResetSettings = [&] { isReset = true; };
    DialogAnswers answers({wxID_CANCEL, wxID_RESET});
    answers.onDialog = [this] {
        FindAll<wxSpinCtrl>(frame)[1]->SetValue(7);
        auto& slider = *Find<wxSlider>(frame);
        slider.SetValue(30);
        wxCommandEvent moved(wxEVT_SLIDER, slider.GetId());
        slider.ProcessWindowEvent(moved);
    };
    settings.OnPreferences();
    EXPECT_THAT(previews, ElementsAre(30, 80));
    EXPECT_FALSE(isReset);
    settings.OnPreferences();
    EXPECT_TRUE(isReset);
    EXPECT_EQ(preferences.tabWidth, 4);
    EXPECT_THAT(app.applied, ElementsAre());
    EXPECT_FALSE(wxFileExists(Preferences::GetConfigPath()));
}

TEST_F(SettingsCommandsTest, AnotherLayoutWaitsForTheNextStart)
{
    DialogAnswers answers({wxID_OK});
    EXPECT_THAT(Change([](Preferences& settings) { settings.layoutMode = LayoutMode::MultiWindow; }), ElementsAre());
    EXPECT_EQ(answers.texts[0], "Preferences: Layout changes take effect on restart.");
}

TEST_F(SettingsCommandsTest, NewShortcutsBringNewMenusWithAllTheirEntries)
{
    preferences.recentFiles = {"/bell.cos"};
    frame.SetMenuBar(MenuBuilder::CreateMenuBar(true, app.game));
    bool isPopupTold = false; // It has keys of its own.
    app.GetServices().ApplyPopupSettings = [&](const Preferences& before) { isPopupTold = before.shortcuts.empty(); };
    Change([](Preferences& settings) { settings.shortcuts["file.saveAll"] = "Ctrl+Alt+S"; });
    const wxMenuBar& bar = *frame.GetMenuBar();
    EXPECT_EQ(bar.FindItem(ID_FileSaveAll)->GetItemLabel(), "Save All\tCtrl+Alt+S");
    EXPECT_EQ(bar.FindItem(ID_RecentFirst)->GetItemLabelText(), "1  bell.cos");
    EXPECT_EQ(bar.FindItem(ID_WindowFirst)->GetItemLabelText(), "toy.cos");
    EXPECT_TRUE(bar.FindItem(ID_WindowCascade));
    EXPECT_TRUE(isPopupTold);
}

TEST_F(SettingsCommandsTest, ZoomStaysWithinItsLimits)
{
    settings.ResetZoom();
    settings.Zoom(1);
    preferences.zoomLevel = 20;
    settings.Zoom(1);
    preferences.zoomLevel = -10;
    settings.Zoom(-1);
    settings.ResetZoom();
    EXPECT_THAT(app.applied, ElementsAre("zoom 1", "zoom 0"));
}

TEST_F(SettingsCommandsTest, FollowsTheDesktopIntoTheDark)
{
    Appearance::Apply(AppTheme::Light);
    settings.OnThemeApplied();
    settings.OnSystemColoursChanged();
    HandlePendingEvents();
    EXPECT_THAT(app.applied, ElementsAre());

    Appearance::Apply(AppTheme::Dark);
    settings.OnSystemColoursChanged();
    settings.OnSystemColoursChanged();
    HandlePendingEvents();
    EXPECT_THAT(app.applied, ElementsAre("theme"));

    preferences.theme = AppTheme::Light;
    settings.OnSystemColoursChanged();
    HandlePendingEvents();
    EXPECT_THAT(app.applied, ElementsAre("theme"));
}

} // namespace
