#include "core/Colour.h"

#include "core/ThemeColors.h"

#include <gtest/gtest.h>

#include <set>

TEST(Colour, ReadsWhatPeopleWrite)
{
    const std::pair<const char*, Colour> cases[] = {{"#FF8000", {255, 128, 0}},
                                                    {" #ff8000 ", {255, 128, 0}},
                                                    {"#f80", {255, 136, 0}},
                                                    {"rgb(1, 2,255)", {1, 2, 255}},
                                                    {"Red", {255, 0, 0}},
                                                    {"banana", {}},
                                                    {"", {}},
                                                    {"#", {}},
                                                    {"#12345", {}},
                                                    {"#+1+1+1", {}},
                                                    {"rgb(1,2,256)", {}},
                                                    {"rgb(1,2)", {}},
                                                    {"rgb(1,2,3,4)", {}}};
    for (const auto& [text, colour] : cases)
        EXPECT_EQ(Colour::FromText(text), colour) << text;
    EXPECT_EQ(Colour(255, 128, 0).ToText(), "#FF8000");
    EXPECT_EQ(Colour().ToText(), "");
}

struct ThemeColorsTest : testing::Test
{
    ThemeColorsTest()
    {
        ThemeColors::SetSystemAppearance([this] { return appearance; });
        Preferences::SetCurrent(&preferences);
    }
    ~ThemeColorsTest() override
    {
        ThemeColors::SetSystemAppearance(nullptr);
        Preferences::SetCurrent(nullptr);
    }

    SystemAppearance appearance{false, {1, 1, 1}, {2, 2, 2}};
    Preferences preferences;
};

TEST_F(ThemeColorsTest, FollowsThemeAndDesktop)
{
    const Colour dark(30, 30, 30);
    const Colour light(255, 255, 255);
    for (const auto& [theme, isDesktopDark, background] : {std::tuple(AppTheme::Light, true, light),
                                                           {AppTheme::Dark, false, dark},
                                                           {AppTheme::System, false, light},
                                                           {AppTheme::System, true, dark}})
    {
        appearance.dark = isDesktopDark;
        EXPECT_EQ(ThemeColors::ForTheme(theme).editorBackground, background);
    }
    const ThemeColors colors = ThemeColors::ForTheme(AppTheme::Light);
    EXPECT_EQ(colors.commandLineBackground, appearance.window);
    EXPECT_EQ(colors.commandLineResult, appearance.windowText);
    EXPECT_FALSE(colors.panelBackground.IsSet());
}

TEST_F(ThemeColorsTest, TakesTheUsersColoursOfTheThemeInForce)
{
    preferences.darkColours = {{"syntaxNumber", {9, 9, 9}}, {"syntaxString", {}}, {"misspelt", {9, 9, 9}}};
    preferences.lightColours = {{"syntaxNumber", {8, 8, 8}}};
    EXPECT_EQ(ThemeColors::Get().syntaxNumber, Colour(8, 8, 8));
    appearance.dark = true;
    EXPECT_EQ(ThemeColors::Get().syntaxNumber, Colour(9, 9, 9));
    EXPECT_EQ(ThemeColors::Get().syntaxString, Colour(206, 145, 120));
}

TEST_F(ThemeColorsTest, OffersEachColourOnceAndGivesItAValueInBothThemes)
{
    std::set<std::string> keys;
    const ThemeColors dark = ThemeColors::ForTheme(AppTheme::Dark);
    const ThemeColors light = ThemeColors::ForTheme(AppTheme::Light);
    for (const ColorEntry& entry : ThemeColors::GetColorEntries()) {
        keys.insert(entry.key);
        EXPECT_TRUE((dark.*entry.member).IsSet() && (light.*entry.member).IsSet()) << entry.key;
    }
    EXPECT_EQ(keys.size(), 36u);
    EXPECT_EQ(ThemeColors::GetColorEntries().size(), 36u);
}
