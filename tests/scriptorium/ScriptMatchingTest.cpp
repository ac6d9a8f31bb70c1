#include "scriptorium/ScriptMatching.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// What is found in one script: the line's number, the command if there is one, and the line.
std::vector<std::string> Find(const ScriptMatcher& matcher, const std::string& text)
{
    std::vector<ScriptSearchResult> results;
    matcher({{2, 15, 1000, 9}, text}, results);
    std::vector<std::string> found;
    for (const ScriptSearchResult& result : results) {
        EXPECT_EQ(result.script, (ScriptKey{2, 15, 1000, 9}));
        const std::string command = result.command + (result.isDefinition ? " (definition)" : "");
        found.push_back(std::to_string(result.line) + ": " + command + (command.empty() ? "" : ": ") + result.context);
    }
    return found;
}

TEST(TextMatchingTest, GivesEachLineThatHasTheTextOnce)
{
    const std::string script = "scrp 2 15 1000 9\n\n\tsetv va00 va00 \n    SETV Va01 0\nendm";
    EXPECT_THAT(Find(MatchText("va00", true), script), ElementsAre("3: setv va00 va00"));
    EXPECT_THAT(Find(MatchText("setv", false), script), ElementsAre("3: setv va00 va00", "4: SETV Va01 0"));
    EXPECT_THAT(Find(MatchText("setv", true), script), ElementsAre("3: setv va00 va00"));
    EXPECT_THAT(Find(MatchText("scrp", true), script), ElementsAre("1: scrp 2 15 1000 9"));
    EXPECT_THAT(Find(MatchText("ENDM", false), script), ElementsAre("5: endm"));
    EXPECT_THAT(Find(MatchText("9 ", false), script), IsEmpty()) << "the text would go on in the next line";
    EXPECT_THAT(Find(MatchText("va00", false), ""), IsEmpty());
    EXPECT_THAT(Find(MatchText("", false), script), IsEmpty());
}

TEST(TextMatchingTest, IgnoresTheCaseOfAllLettersOfTheGames)
{
    const std::string script = "outs \"ÀÞ ŒŠŽŸ ×÷ ß\"";
    for (const char* text : {"àþ œšžÿ", "ÀÞ ŒŠŽŸ", "×÷ ß"})
        EXPECT_THAT(Find(MatchText(text, false), script), ElementsAre("1: " + script)) << text;
    EXPECT_THAT(Find(MatchText("÷÷", false), script), IsEmpty());
    EXPECT_THAT(Find(MatchText("àþ", true), script), IsEmpty());
}

class ReferenceMatchingTest : public testing::Test
{
protected:
    ReferenceMatchingTest()
    {
        EXPECT_TRUE(syntax->Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax"));
    }

    std::vector<std::string> FindReferences(const std::string& script, int family, int genus, int species,
                                            bool withWildcards = false)
    {
        return Find(MatchClassifier(family, genus, species, withWildcards, syntax), script);
    }

    std::shared_ptr<CAOSSyntax> syntax = std::make_shared<CAOSSyntax>();
};

TEST_F(ReferenceMatchingTest, FindsCommandsThatNameTheClassifierInNumbers)
{
    struct Case
    {
        const char* line;
        std::vector<std::string> commands;
    };
    const Case cases[] = {
        {"enum 2 3 4", {"ENUM"}},
        {"ENUM +2 3 4*comment", {"ENUM"}},
        {"new: simp 2 3 4 \"ball\" 1 0 0", {"NEW: SIMP"}},
        {"scrp 2 3 4 9", {"SCRP (definition)"}},
        {"scrx 2 3 4 9 enum 2 3 4 next", {"SCRX (definition)", "ENUM"}},
        {"rtar 2 3 4 rtar 2 3 4", {"RTAR", "RTAR"}},
        {"doif totl 2 3 4 gt 0", {"TOTL"}},
        {"* enum 2 3 4", {}},
        {"stop *enum 2 3 4", {}},
        {"outs \"a \\\" enum 2 3 4\"", {}},
        {"anim [1 enum 2 3 4 ]", {}},
        {"setv va00 '\"' enum 2 3 4", {"ENUM"}},
        {"enum 2 3 va00", {}},
        {"enum 2 3", {}},
        {"enum 2 3 4x", {}},
        {"enum 2 3 4294967300", {}},
        {"enum 2 3 5", {}},
        {"setv 2 3 4", {}},
    };
    for (const Case& c : cases) {
        std::vector<std::string> expected;
        for (const std::string& command : c.commands)
            expected.push_back("2: " + command + ": " + c.line);
        EXPECT_EQ(FindReferences("* first\n  " + std::string(c.line) + " \n", 2, 3, 4), expected) << c.line;
    }
}

TEST_F(ReferenceMatchingTest, ZeroStandsForAnyNumberOnlyWithWildcards)
{
    const std::string script = "enum 2 0 4\nenum 0 0 0\nenum 2 5 4\nenum 2 3 4";
    EXPECT_THAT(FindReferences(script, 2, 3, 4), ElementsAre("4: ENUM: enum 2 3 4"));
    EXPECT_THAT(FindReferences(script, 2, 3, 4, true),
                ElementsAre("1: ENUM: enum 2 0 4", "2: ENUM: enum 0 0 0", "4: ENUM: enum 2 3 4"));
    EXPECT_THAT(FindReferences(script, 0, 0, 0), ElementsAre("2: ENUM: enum 0 0 0"));
    EXPECT_EQ(FindReferences(script, 0, 0, 0, true).size(), 4U);
}

} // namespace
