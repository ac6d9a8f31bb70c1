#include "tools/CommandGuides.h"

#include "support/ConnectedAppFrame.h"
#include "support/PrivateHome.h"
#include "support/RecordingBrowser.h"
#include "ui/CommandIds.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class CommandGuidesTest : public testing::Test
{
protected:
    CommandGuidesTest() { home.Set("XDG_RUNTIME_DIR", (home.Path() / "J\xC3\xB6rg M").c_str()); }

    /// Chooses a guide from the menu, and waits until there is one or an error.
    void Choose(int command)
    {
        app.GetCommands().Run(command);
        EXPECT_TRUE(WaitUntil([&] { return !browser.Opened().empty() || !app.errors.empty(); }));
    }

    std::string Page() const { return home.Read("J\xC3\xB6rg M/Velk/caos_guide.html"); }

    PrivateHome home;
    RecordingBrowser browser;
    ConnectedAppFrame app;
    CommandGuides guides{app};
};

TEST_F(CommandGuidesTest, WritesTheGuideOfAnOlderGame)
{
    app.game = GameVersion::Creatures2;
    Choose(ID_HelpGuideAlphabetical);
    EXPECT_EQ(browser.Opened(), "file://" + home.Path().string() + "/J%C3%B6rg%20M/Velk/caos_guide.html\n");
    EXPECT_THAT(Page(), StartsWith("\xEF\xBB\xBF<html><head>\n"));
    EXPECT_THAT(Page(), HasSubstr("<a name=\"T\">"));

    app.GetCommands().Run(ID_HelpGuideCategorical);
    EXPECT_THAT(Page(), HasSubstr("<h2><a name=\"agents\">"));
    EXPECT_THAT(app.standIn.Scripts(), IsEmpty());
}

TEST_F(CommandGuidesTest, ShowsTheGuideThatANewerGameWrites)
{
    const std::string page = "<html>\xE9 &nbsp;\r\n</html>\n";
    app.standIn.Answer("dbg: html 1", page);
    Choose(ID_HelpGuideCategorical);
    EXPECT_THAT(app.errors, IsEmpty());
    EXPECT_EQ(Page(), page);
}

TEST_F(CommandGuidesTest, SaysWhenTheGameGivesNone)
{
    app.standIn.Answer("dbg: html 0", "");
    Choose(ID_HelpGuideAlphabetical);
    EXPECT_THAT(app.errors, ElementsAre("Failed to retrieve alphabetical guide from game."));

    app.errors.clear();
    app.standIn.Misbehave(Mishap::Refuse);
    Choose(ID_HelpGuideCategorical);
    EXPECT_THAT(app.errors, ElementsAre("Failed to retrieve categorical guide from game."));

    app.errors.clear();
    app.standIn.Misbehave(Mishap::BreakOff);
    Choose(ID_HelpGuideCategorical);
    EXPECT_THAT(app.errors, ElementsAre("Failed to retrieve categorical guide from game."));
    EXPECT_EQ(browser.Opened(), "");
}

TEST_F(CommandGuidesTest, SaysWhenThePageCannotBeWritten)
{
    std::filesystem::create_directories(home.Path() / "J\xC3\xB6rg M/Velk/caos_guide.html");
    app.game = GameVersion::Creatures1;
    Choose(ID_HelpGuideAlphabetical);
    EXPECT_TRUE(app.errors.at(0).Contains("caos_guide.html")) << app.errors.at(0);
    EXPECT_EQ(browser.Opened(), "");
}

} // namespace
