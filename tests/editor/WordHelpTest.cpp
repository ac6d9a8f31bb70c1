#include "editor/WordHelp.h"

#include "caos/CAOSReference.h"
#include "core/ThemeColors.h"
#include "editor/VariableTips.h"

#include <gtest/gtest.h>

namespace {

const std::filesystem::path kData = std::filesystem::path(VELK_SOURCE_DIR) / "data/c3";

class WordHelpTest : public testing::Test
{
protected:
    WordHelpTest()
    {
        m_syntax.Load(kData / "caos.syntax");
        m_reference.LoadFromSyntax(m_syntax);
        m_values.Load(GameVersion::Creatures3, [](const std::string& name) { return kData / name; });
    }

    ScriptPlace Find(std::string_view script, std::string_view word) const
    {
        return {std::string(script), script.find(word), m_syntax};
    }

    std::string Meaning(std::string_view script, std::string_view number) const
    {
        const auto meaning = FindMeaning(Find(script, number), m_values, GameVersion::Creatures3);
        return meaning ? meaning->Decode(m_values, GameVersion::Creatures3) : std::string();
    }

    CAOSSyntax m_syntax;
    CAOSReference m_reference;
    ValueDecodeInfo m_values;
};

TEST_F(WordHelpTest, SaysWhatNumbersStandFor)
{
    EXPECT_EQ(Meaning("altr room targ 5 1", "5"), "CA Channel 5 = Water");
    EXPECT_EQ(Meaning("doif sean eq 2", "2"), "Season 2 = Autumn");
    EXPECT_EQ(Meaning("attr 2", "2").substr(0, 8), "ATTR = 2");
    EXPECT_EQ(Meaning("setv va00 2", "2"), "");
    EXPECT_EQ(Meaning("attr 2.5", "2.5"), "");
    EXPECT_EQ(Meaning("attr 99999999999", "9"), "");
}

TEST_F(WordHelpTest, FindsTheCommandOfAnArgument)
{
    const ReferenceHelp help = FindReferenceHelp(Find("setv va00 rand 1 9", "9"), m_reference);
    ASSERT_TRUE(help.entry);
    EXPECT_EQ(help.entry->name, "setv");
    EXPECT_EQ(help.argument, 1);
    EXPECT_FALSE(FindReferenceHelp(Find("* setv", "setv"), m_reference).entry);
}

TEST_F(WordHelpTest, DescribesTheFormThatIsMeant)
{
    CAOSReferenceEntry entry;
    entry.name = "attr";
    entry.syntax = "ATTR flags";
    entry.paramTypes = "i";
    entry.description = "a < b\nnext";
    entry.category = "agents & more";
    entry.tickBehavior = "next";
    entry.altSyntax = "ATTR";
    entry.altDescription = "The <b>flags</b>.<br>";
    const ThemeColors colours = ThemeColors::ForTheme(AppTheme::Dark);

    const std::string command = ReferenceHelp{&entry, false, 0}.ToHtml(colours);
    EXPECT_NE(command.find("<font color=\"#DCB432\"> flags"), std::string::npos) << command;
    EXPECT_NE(command.find("agents &amp; more &middot; <i>Continues on a later tick</i>"), std::string::npos);
    EXPECT_NE(command.find("<p>a &lt; b<br>next</body>"), std::string::npos);

    const std::string value = ReferenceHelp{&entry, true}.ToHtml(colours);
    EXPECT_NE(value.find("<p>The <b>flags</b>.<br></body>"), std::string::npos) << value;
    EXPECT_EQ(value.find("flags <i>"), std::string::npos);
}

TEST_F(WordHelpTest, ReadsTheDescriptionsOfVariables)
{
    const VariableTips tips("*#VAR ov00 Hunger -|- 0 to 9\n"
                            "* ov01: thirst\n"
                            "*#VAR va00 -|- anywhere\n"
                            "*#VAR scrp 2 15 1000 9 va00 Loop -|- \n"
                            "setv va00 1\n"
                            "scrp 2 15 1000 9\n"
                            "setv va00 1\n"
                            "endm\n",
                            m_syntax);
    EXPECT_EQ(tips.Find("OV00", 4), "Hunger - 0 to 9");
    EXPECT_EQ(tips.Find("ov01", 4), "thirst");
    EXPECT_EQ(tips.Find("va00", 4), "anywhere");
    EXPECT_EQ(tips.Find("va00", 6), "Loop");
    EXPECT_EQ(tips.Find("va01", 4), "");
    EXPECT_EQ(tips.Find("setv", 4), "");
}

} // namespace
