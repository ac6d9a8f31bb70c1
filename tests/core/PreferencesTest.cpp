#include "core/Preferences.h"

#include "support/Mutations.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/debug.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct PreferencesTest : testing::Test
{
    PrivateHome home;
    const char* const file = ".config/Velk/kestrix.ini";

    Preferences Load(std::string_view text)
    {
        home.Write(file, text);
        Preferences preferences("Ctrl+`");
        preferences.Load();
        return preferences;
    }
};

TEST_F(PreferencesTest, StartsWithDefaultsAndWritesNothing)
{
    Preferences preferences("Ctrl+`");
    preferences.Load();
    EXPECT_EQ(preferences.layoutMode, LayoutMode::Tabbed);
    EXPECT_EQ(preferences.theme, AppTheme::System);
    EXPECT_EQ(preferences.globalHotkey, "Ctrl+`");
    EXPECT_FALSE(std::filesystem::exists(home.Path() / file));
}

TEST_F(PreferencesTest, BringsWrongValuesIntoRange)
{
    const Preferences low = Load("[General]\nLayoutMode=2\nTheme=7\nDefaultGameVersion=6\n"
                                 "[Window]\nX=-5\nY=100\nWidth=800\n"
                                 "[Editor]\nFontSize=3\nTabWidth=0\nDecodeOnHover=maybe\n[CommandLine]\nOpacity=0\n");
    EXPECT_EQ(low.layoutMode, LayoutMode::MultiWindow);
    EXPECT_EQ(low.theme, AppTheme::System);
    EXPECT_EQ(low.defaultGameVersion, GameVersion::Creatures3);
    EXPECT_EQ(low.windowX, -1);
    EXPECT_EQ(low.windowY, -1);
    EXPECT_EQ(low.windowWidth, 800);
    EXPECT_FALSE(low.hasSavedSize);
    EXPECT_EQ(low.editorFontSize, 6);
    EXPECT_EQ(low.tabWidth, 1);
    EXPECT_TRUE(low.decodeOnHover);
    EXPECT_EQ(low.overlayOpacity, 20);

    const Preferences high = Load("[Editor]\nFontName=Serif\nFontSize=200\nTabWidth=99999999999\n");
    EXPECT_EQ(high.layoutMode, LayoutMode::MultiWindow); // older files lack the entry
    EXPECT_EQ(high.editorFontSize, 72);
    EXPECT_EQ(high.tabWidth, 8);
    EXPECT_EQ(high.commandLineFontSize, 72);
    EXPECT_EQ(high.commandLineFontName, "Serif");
}

TEST_F(PreferencesTest, SavesAllThatItLoads)
{
    Preferences before = Load("");
    before.layoutMode = LayoutMode::Tabbed;
    before.windowX = before.windowY = 0;
    before.editorFontName = wxString::FromUTF8("Schriftgröße");
    before.indentComments = true;
    before.globalHotkey = "";
    before.recentFiles = {"/a b.cos", " /leading"};
    before.darkColours = {{"syntaxNumber", {255, 128, 0}}};
    before.shortcuts = {{"file.new", ""}, {"file.open", "Ctrl+O"}};
    before.watchSets = {{"First", {{"Home", "outs \"$HOME\""}, {"", "outv 1\nouts \" \\n\""}}}, {"Empty", {}}};
    before.Save();

    Preferences after;
    after.Load();
    EXPECT_EQ(after.layoutMode, LayoutMode::Tabbed);
    EXPECT_EQ(after.windowX, 0);
    EXPECT_TRUE(after.hasSavedSize);
    EXPECT_EQ(after.editorFontName, before.editorFontName);
    EXPECT_TRUE(after.indentComments);
    EXPECT_EQ(after.globalHotkey, "");
    EXPECT_EQ(after.recentFiles, before.recentFiles);
    EXPECT_EQ(after.darkColours, before.darkColours);
    EXPECT_EQ(after.shortcuts, before.shortcuts);
    EXPECT_EQ(after.watchSets, before.watchSets);
}

TEST_F(PreferencesTest, KeepsWhatItDoesNotKnow)
{
    Load("[Later]\nNew=$HOME\n[Window]\nX=-5\nY=100\n"
         "[Colors.Dark]\nsyntaxNumber=banana\nsyntaxString=#FF8000\n")
        .Save();
    const std::string saved = home.Read(file);
    EXPECT_THAT(saved, HasSubstr("New=$HOME"));
    EXPECT_THAT(saved, HasSubstr("syntaxNumber=banana"));
    EXPECT_THAT(saved, HasSubstr("syntaxString=#FF8000"));
    EXPECT_THAT(saved, HasSubstr("X=-5"));
}

TEST_F(PreferencesTest, RemovesWhatTheUserRemoved)
{
    Preferences preferences = Load("[Colors.Dark]\nsyntaxString=#FF8000\n[Shortcuts]\nfile.new=Ctrl+N\n"
                                   "[RecentFiles]\nFile0=/a\nFile1=\nFile2=/b\nFile10=/c\n");
    EXPECT_THAT(preferences.recentFiles, ElementsAre("/a", "/b"));
    preferences.darkColours.clear();
    preferences.shortcuts.clear();
    preferences.Save();
    const std::string saved = home.Read(file);
    EXPECT_THAT(saved, Not(HasSubstr("Colors.Dark")));
    EXPECT_THAT(saved, Not(HasSubstr("file.new")));
    EXPECT_THAT(saved, HasSubstr("File1=/b"));
    EXPECT_THAT(saved, Not(HasSubstr("File2")));
}

TEST_F(PreferencesTest, ComputersThatShareAHomeFolderKeepEachOthersShortcutsAndWatchSets)
{
    const WatchSet common = {"Common", {{"", "outv 1"}}};
    const WatchSet mine = {"Mine", {{"", "outv 2"}}};
    const WatchSet theirs = {"Theirs", {{"", "outv 3"}}};
    Preferences here = Load("");
    here.shortcuts = {{"file.new", "Ctrl+N"}, {"file.open", "Ctrl+O"}, {"file.save", "Ctrl+S"}};
    here.watchSets = {common, {"Old", {}}, {"Older", {}}};
    here.Save();
    Preferences there;
    there.Load();

    there.shortcuts = {{"file.new", "Ctrl+N"}, {"file.open", "F7"}, {"edit.find", "F8"}}; // and none for saving
    there.watchSets = {common, theirs, {"Older", {}}};
    there.Save();
    here.shortcuts["file.new"] = "F9";
    here.shortcuts["edit.replace"] = "";
    here.watchSets = {common, {"Old", {}}, mine};
    here.Save();
    here.Save(); // What has been written no longer counts as a change.

    Preferences after;
    after.Load();
    EXPECT_EQ(after.shortcuts,
              (std::map<wxString, wxString>{
                  {"edit.find", "F8"}, {"edit.replace", ""}, {"file.new", "F9"}, {"file.open", "F7"}}));
    EXPECT_THAT(after.watchSets, ElementsAre(common, theirs, mine));

    there.watchSets[0].expressions = mine.expressions;
    there.Save();
    here.Save();
    after.Load();
    EXPECT_EQ(after.watchSets[0].expressions, mine.expressions);

    std::filesystem::remove(home.Path() / file);
    here.Save();
    after.Load();
    EXPECT_EQ(after.shortcuts, here.shortcuts);
    EXPECT_EQ(after.watchSets, here.watchSets);
}

TEST_F(PreferencesTest, DropsWatchesWithoutNameOrScript)
{
    const Preferences preferences =
        Load("[WatchSets]\nCount=2000000000\n[WatchSets/Set0]\nCount=1\nExpr0_CAOS=outv 1\n"
             "[WatchSets/Set1]\nName=Kept\nCount=2000000000\nExpr0_Name=No script\nExpr0_CAOS=\nExpr1_CAOS=outv 2\n");
    EXPECT_EQ(preferences.watchSets, (std::vector<WatchSet>{{"Kept", {{"", "outv 2"}}}}));
}

TEST_F(PreferencesTest, ReadsFilesInOlderEncodings)
{
    const Preferences preferences = Load("[Editor]\nFontName=Gr\xF6\xDF"
                                         "e\n[CommandLine]\nFontName=Größe\n");
    EXPECT_EQ(preferences.editorFontName, wxString::FromUTF8("Größe"));
    EXPECT_EQ(preferences.commandLineFontName, wxString::FromUTF8("Größe"));
}

TEST_F(PreferencesTest, KeepsTenRecentFiles)
{
    Preferences preferences;
    for (int i = 0; i < 11; ++i)
        preferences.AddRecentFile(wxString::Format("/%d", i));
    preferences.AddRecentFile("/8");
    EXPECT_THAT(preferences.recentFiles, ElementsAre("/8", "/10", "/9", "/7", "/6", "/5", "/4", "/3", "/2", "/1"));
}

TEST_F(PreferencesTest, ReadsAGroupThatIsThereTwice)
{
    const wxAssertHandler_t handler = wxSetAssertHandler(nullptr); // The toolkit remarks on it.
    Preferences preferences = Load("[Editor]\nTabWidth=2\nOther=1\n[General]\nTheme=1\n[Editor]\nFontSize=9\nMore=2\n");
    EXPECT_EQ(preferences.tabWidth, 2);
    EXPECT_EQ(preferences.editorFontSize, 9);
    preferences.Save();
    EXPECT_THAT(home.Read(file), HasSubstr("Other=1"));
    EXPECT_THAT(home.Read(file), HasSubstr("More=2"));
    wxSetAssertHandler(handler);
}

TEST_F(PreferencesTest, LoadsDamagedFiles)
{
    const wxAssertHandler_t handler = wxSetAssertHandler(nullptr);
    ReadMutations(
        {"[General]\nLayoutMode=1\n[Colors.Dark]\na=#FF8000\n[WatchSets]\nCount=1\n[WatchSets/Set0]\n"
         "Name=\"A\"\nCount=1\nExpr0_CAOS=outv 1\n"},
        [this](std::string_view text) { EXPECT_LE(Load(text).recentFiles.size(), 10u); }, 300);
    wxSetAssertHandler(handler);
}
