/*
 * Checks the two validators for directives in the comments at the top of a script, C2CValidator
 * for CAOS2COB and C2PValidator for CAOS2PRAY. CheckC2C and CheckC2P turn each problem into a line
 * of position, length and message, so the tests compare the exact place and order of what is
 * reported. Most cases add text to a small whole header, which keeps problems about missing
 * directives out of the result.
 */
#include "caos/C2CValidator.h"
#include "caos/C2PValidator.h"
#include "caos/ErrorLines.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

constexpr auto kC1 = GameVersion::Creatures1;
constexpr auto kC2 = GameVersion::Creatures2;

const std::string kC1Header = "*#C1-Name \"Ball\"\n*#Cob File = \"ball.cob\"\n";
const std::string kC2Header = "*#C2-Name \"Ball\"\n*#Cob File = \"ball.cob\"\n";
const std::string kPrayHeader = "*#Pray-File \"ball.agents\"\n*#DS-Name \"Ball\"\n";

std::vector<std::string> CheckC2C(const std::string& text, GameVersion game)
{
    return ErrorLines(C2CValidator().Validate(text, game));
}

// Unlike CheckC2C this takes no game, as the CAOS2PRAY header isn't held against one.
std::vector<std::string> CheckC2P(const std::string& text)
{
    return ErrorLines(C2PValidator().Validate(text));
}

/// Lines that neither checker takes for directives.
const char* const kNoDirectives[] = {
    "",
    "\n * just a comment\n*\ninst\n",
    "inst\n*#C1-Name\n*#Pray-File\n",
    "*#CLASS 2 13 70\n*# Script-Name x\n*#var va00 speed\r\n",
    "*##########\n*#---------\n*# ======= *\n*#\"\"\n",
};

} // namespace

TEST(HeaderValidator, LeavesScriptsWithoutDirectivesAlone)
{
    // A missing name or file is a problem only where a directive shows that a header was meant.
    for (const char* text : kNoDirectives) {
        EXPECT_THAT(CheckC2C(text, kC1), ElementsAre()) << text;
        EXPECT_THAT(CheckC2P(text), ElementsAre()) << text;
    }
}

TEST(C2CValidator, AcceptsWholeHeaders)
{
    // All of this must pass: a comment above the directives, text behind a closing quote, no
    // blanks around the equals sign, escaped quotes, an equals sign inside a quoted file name and
    // unknown directives. The day is checked against 01-31 and not against the month, so February
    // 30 is accepted. The code line inst ends the header, so the *#Depend below it isn't looked
    // at.
    const std::string c1 =
        "\r\n  * Ball\r\n" + kC1Header +
        "*# Expiry Date = \"2030-02-30\" for ever\n*#Quantity Available = -5\n"
        "*#Quantity used=12 \t\n*#Remover Name = \"a\\\"b\"\n*#Inst a.cos \"b = c.cos\"\n*#Anything\n"
        "*#Scripts x\n*#Sprites = ball.spr\ninst\n*#Depend\n";
    EXPECT_THAT(CheckC2C(c1, kC1), ElementsAre());
    // Reuse Interval belongs to Creatures 2 and may stand above the name directive that settles
    // the game.
    const std::string c2 =
        "*#Reuse Interval = 5\n" + kC2Header + "*#Version = 1\n*#Depend \"ball.s16\"\n*#Creation Time = 2001-01-31";
    EXPECT_THAT(CheckC2C(c2, kC2), ElementsAre());
}

TEST(C2CValidator, ReportsWhatIsWrongWithTheWholeHeader)
{
    // Begins with a blank because each case puts its position in front.
    const std::string noName = " CAOS2COB: No name directive found (C1-Name or C2-Name)";
    const std::string noFile = " CAOS2COB: No 'Cob File' directive found";
    const CheckCase cases[] = {
        {"\n  *#", {"2:3+2 Empty CAOS2COB directive", "2:3+2" + noName, "2:3+2" + noFile}},
        {"*#CLASS 1 2 3\n*#Inst a.cos", {"2:1+2" + noName, "2:1+2" + noFile}},
        {"*#C1-Name = x\n*#cob file = \"a=b\"", {"1:1+2" + noName}},
        {"*#C1-Name a\n*#c1-name b\n*#C1-NAME c\n*#Cob File = x",
         {"2:1+7 Duplicate 'c1-name' directive", "3:1+7 Duplicate 'C1-NAME' directive",
          "3:1+7 Duplicate 'C1-NAME' directive"}},
        {kC1Header + "*#C2-Name x",
         {"1:1+2 CAOS2COB: Cannot have both C1-Name and C2-Name directives",
          "3:1+7 C2-Name used but game is set to Creatures 1"}},
        {kC2Header, {"1:1+7 C2-Name used but game is set to Creatures 1"}},
    };
    for (const CheckCase& c : cases)
        EXPECT_THAT(CheckC2C(c.text, kC1), ElementsAreArray(c.errors)) << c.text;
    // The header is whole, so the wrong game is the single problem left.
    EXPECT_THAT(CheckC2C(kC1Header, kC2), ElementsAre("1:1+7 C1-Name used but game is set to Creatures 2"));
}

TEST(C2CValidator, ReportsFaultyDirectives)
{
    // Each stands on line 3, after a whole header.
    const CheckCase cases[] = {
        {"  *# Inst", {"3:6+4 'Inst' requires at least one file argument"}},
        {"*#Include",
         {"3:3+7 'Include' is a C2-only directive but C1-Name was used",
          "3:3+7 'Include' requires at least one file argument"}},
        {"*#link a\"b \"c d\\\"", {"3:12+6 Unterminated quoted string"}},
        {"*#link \"a\\", {"3:8+3 Unterminated quoted string"}},
        {"*#Cob File = x\n*#cob file =",
         {"3:3+8 Duplicate 'Cob File' directive (first at line 2)",
          "4:3+8 Duplicate 'Cob File' directive (first at line 2)", "4:12+1 Tag value missing after '='"}},
        {"*#Reuse Interval \t= 1", {"3:3+14 'Reuse Interval' is a C2-only directive but C1-Name was used"}},
        {"*#Remover Name = \"x\\\"\r", {"3:18+4 Unterminated quoted string"}},
        {"*#Quantity Available = \"5\"", {"3:24+3 'Quantity Available' expects an integer value, not a string"}},
        {"*#Quantity Used = +5", {"3:19+2 'Quantity Used' value must be an integer"}},
        {"*#Quantity Used = 1 2", {"3:19+3 'Quantity Used' value must be an integer"}},
        {"*#Quantity Used = -", {"3:19+1 'Quantity Used' value must be an integer"}},
        {"*#Expiry Date = \"2030-01-01", {"3:17+11 Unterminated quoted string"}},
        {"*#Expiry Date = 2030-01-01 ", {"3:17+11 Date must be in YYYY-MM-DD format"}},
        {"*#Expiry Date = 2030-13-32",
         {"3:17+10 Invalid month in date (must be 01-12)", "3:17+10 Invalid day in date (must be 01-31)"}},
    };
    // Columns count from 1: in "*#Quantity Used = +5" the equals sign is at 17 and the value at
    // 19, two characters long. A quote inside a word, as in a"b, opens no string, and an escaped
    // quote closes none. The blank behind an unquoted date counts as part of it, which makes 11
    // characters and a wrong format. Month and day are checked apart, so both can be reported.
    for (const CheckCase& c : cases)
        EXPECT_THAT(CheckC2C(kC1Header + c.text, kC1), ElementsAreArray(c.errors)) << c.text;

    EXPECT_THAT(CheckC2C(kC2Header + "*#Quantity Used = 1", kC2),
                ElementsAre("3:3+13 'Quantity Used' is a C1-only directive but C2-Name was used"));
    // The directive counts as found even without its argument, so no missing name is reported as
    // well.
    EXPECT_THAT(CheckC2C("*#C1-Name\n*#Cob File = x", kC1), ElementsAre("1:3+7 'C1-Name' requires a name argument"));
    // A blank behind the directive is enough to pass.
    EXPECT_THAT(CheckC2C("*#C1-Name \n*#Cob File = x", kC1), ElementsAre());
}

TEST(C2PValidator, AcceptsWholeHeaders)
{
    // Names for two games, DS and C3, aren't duplicates of each other, and an equals sign inside
    // quotes doesn't make a tag. The code line ends the header, so the bare Pray-File below it is
    // no problem.
    EXPECT_THAT(CheckC2P(kPrayHeader + "*#C3-Name \"a=b\"\n*# Agent Type = 0\n*#Count=-12 \n*#Text = \"a\" b\n*#Inst\n"
                                       "new: simp 1 1 1 \"ball\" 1 0 0\n*#Pray-File"),
                ElementsAre());
}

TEST(C2PValidator, ReportsWhatIsWrong)
{
    const std::string noFile = " CAOS2PRAY: No 'Pray-File' directive found";
    const std::string noName = " CAOS2PRAY: No agent name directive found (e.g. DS-Name, C3-Name)";
    // With an equals sign Pray-File is a tag and doesn't count as the file, but a bare one does,
    // though its missing argument is reported. Any prefix will do for a name, as Foo-Name shows,
    // but there has to be one: -Name isn't enough.
    const CheckCase cases[] = {
        {"*#", {"1:1+2 Empty CAOS2PRAY directive", "1:1+2" + noFile, "1:1+2" + noName}},
        {"*#Pray-File = x\n*#Foo-Name x", {"1:15+1 Tag value must be an integer or quoted string", "1:1+2" + noFile}},
        {"*#Pray-File\n*#-Name x\n*#DS-Name = \"x\"",
         {"1:3+9 Pray-File requires a filename argument", "1:1+2" + noName}},
        {kPrayHeader + "*#pray-file b\n*#ds-name\n*#DS-NAME x",
         {"3:3+9 Duplicate 'Pray-File' directive (first at line 1)", "4:3+7 'ds-name' requires a name argument",
          "4:1+7 Duplicate 'ds-name' directive", "5:1+7 Duplicate 'DS-NAME' directive",
          "5:1+7 Duplicate 'DS-NAME' directive"}},
        {kPrayHeader + "*#C3-Name \"x", {"3:11+2 Unterminated quoted string"}},
        {kPrayHeader + "*#Agent Type = ", {"3:14+1 Tag value missing after '='"}},
        {kPrayHeader + "*#Agent Type = 1.5", {"3:16+3 Tag value must be an integer or quoted string"}},
        {kPrayHeader + "*#Agent Type = \"", {"3:16+1 Unterminated quoted string"}},
    };
    for (const CheckCase& c : cases)
        EXPECT_THAT(CheckC2P(c.text), ElementsAreArray(c.errors)) << c.text;
}

TEST(C2PValidator, StaysBriefAboutNamesRepeatedWithoutEnd)
{
    std::string text = "*#Pray-File a\n";
    for (int i = 0; i < 20000; ++i)
        text += "*#DS-Name a\n";
    // Reporting each pair of equal names would give 20000 * 19999 / 2, nearly 200 million
    // problems. The limit allows fewer than ten for each repeated line.
    EXPECT_LT(C2PValidator().Validate(text).size(), 10 * 20000u);
}
