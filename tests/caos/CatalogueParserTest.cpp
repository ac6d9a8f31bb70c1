/*
 * Checks how catalogue text becomes species and category names, which tag names count as agent
 * help, and which catalogue folders a bootstrap folder leads to. Most tests go through Parse,
 * which decodes the text, runs ParseText and keeps its result together with the two maps it
 * filled. The folder test builds a small game on disk, and the last test feeds damaged text
 * straight to ParseText.
 */
#include "caos/CatalogueParser.h"

#include "caos/DataText.h"
#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

// Result of one ParseText call. When isWhole is false the maps still hold the names read before
// the fault.
struct Catalogue
{
    bool isWhole = false;
    ClassifierNames::SpeciesNames species;
    ClassifierNames::CategoryNames categories;
};

Catalogue Parse(std::string_view text)
{
    Catalogue catalogue;
    // Decoding comes first, so a lone byte such as E9 reaches the parser as UTF-8.
    catalogue.isWhole = CatalogueParser::ParseText(DecodeDataText(text), catalogue.species, &catalogue.categories);
    return catalogue;
}

} // namespace

TEST(CatalogueParser, TakesNamesOfAgentsAndCategories)
{
    // Loose strings and words before the first real tag must do no harm, and the lower-case tag is
    // followed by another TAG instead of a quoted name, yet the text counts as whole. The array
    // declares 40 entries and gives two, which is accepted as well.
    const Catalogue catalogue = Parse("\"stray\" END tag # comment \"x\"\n* another\n"
                                      "TAG \"Agent Help 2 21 1\"\n\"Ball\" \"A toy.\"\n"
                                      "TAG \"Other\" \"text\"\n"
                                      "ARRAY \"Agent Categories\" 40 \"self\" \"hand\"\n"
                                      "ARRAY \"Agent Help 1 1 1\" 1 \"Array\"");
    EXPECT_TRUE(catalogue.isWhole);
    // The species come out in order of their numbers, so 1 1 1 stands first although its array is
    // last in the text. Of the strings below a tag the first one is the name, which is why "A
    // toy." doesn't appear.
    EXPECT_THAT(catalogue.species, ElementsAre(Pair(std::tuple(1, 1, 1), "Array"), Pair(std::tuple(2, 21, 1), "Ball")));
    EXPECT_THAT(catalogue.categories, UnorderedElementsAre(Pair(0, "self"), Pair(1, "hand")));
}

TEST(CatalogueParser, StopsAtAFaultAndKeepsWhatItHas)
{
    // Each fault is put between two sound tags. The unclosed quote pairs with the quote that opens
    // the next tag name, which leaves that name loose outside of quotes. The bare TAG at the end
    // is a fault because another TAG follows where a quoted name is due.
    const char* faults[] = {
        "7",           "TAG 7",  "TAG OVERRIDE x", "TAG MORE \"a\"", "ARRAY \"Agent Categories\" \"x\"",
        "\"bad \\q\"", "\"open", "\"line\nend\"",  "\xE9",           "TAG"};
    for (const char* fault : faults) {
        const Catalogue catalogue =
            Parse("TAG \"Agent Help 1 2 3\" \"Ball\" "s + fault + " TAG \"Agent Help 4 5 6\" \"x\"");
        // Ball was read before the fault and stays, while 4 5 6 behind it must not turn up: the
        // parser doesn't pick up again at the next tag.
        EXPECT_FALSE(catalogue.isWhole) << fault;
        EXPECT_THAT(catalogue.species, ElementsAre(Pair(std::tuple(1, 2, 3), "Ball"))) << fault;
    }
    ClassifierNames::SpeciesNames species;
    EXPECT_FALSE(CatalogueParser::ParseFile("/no/such/file", species, nullptr));
}

TEST(CatalogueParser, DecodesStrings)
{
    // Behind the C++ escapes, the catalogue itself holds backslash sequences for line feed, quote,
    // backslash, apostrophe, tab, carriage return and zero.
    const Catalogue catalogue = Parse("ARRAY \"Agent Categories\" 2 \"a\\n\\\"\\\\\\'\\t\\r\\0b\" \"Pok\xE9\"");
    EXPECT_TRUE(catalogue.isWhole);
    // The s suffix keeps the full length of the expected text, as a plain literal would end at the
    // zero byte.
    EXPECT_THAT(catalogue.categories, UnorderedElementsAre(Pair(0, "a\n\"\\'\t\r\0b"s), Pair(1, "Pok\xC3\xA9")));
}

TEST(CatalogueParser, KeepsTheNameOfAnAgentOnOneLine)
{
    // The run of three line breaks becomes one space, while the tab stays.
    const Catalogue catalogue = Parse("TAG \"Agent Help 2 21 1\" \"Big\\r\\n\\nred\\tball\" \"Text\"");
    EXPECT_THAT(catalogue.species, ElementsAre(Pair(std::tuple(2, 21, 1), "Big red\tball")));
}

TEST(CatalogueParser, RecognisesAgentHelpTags)
{
    int family = 0;
    int genus = 0;
    int species = 0;
    // A leading zero doesn't make the number octal: 021 is 21, not 17. The last number is the
    // largest that a 32-bit int holds.
    EXPECT_TRUE(CatalogueParser::ParseAgentHelpTag("Agent Help 2 021 2147483647", family, genus, species));
    EXPECT_EQ(std::tuple(family, genus, species), std::tuple(2, 21, 2147483647));

    // The form is strict: three unsigned numbers that fit an int, single spaces, exact case and
    // nothing behind. The million digits check that sheer length is refused like any other number
    // that doesn't fit.
    const std::string others[] = {"",
                                  "Agent Help 2 21",
                                  "Agent Help 2 21 1 extra",
                                  "Agent Help 2 21 1 ",
                                  "agent help 2 21 1",
                                  "Agent Help 2 21  1",
                                  "Agent Help 2 -21 1",
                                  "Agent Help 2 21 99999999999",
                                  "Agent Help " + std::string(1'000'000, '1') + " 1 1"};
    // The name is cut to 50 characters so that a failure doesn't print a million digits.
    for (const std::string& name : others)
        EXPECT_FALSE(CatalogueParser::ParseAgentHelpTag(name, family, genus, species)) << name.substr(0, 50);
}

TEST(CatalogueParser, FindsTheCataloguesOfAGame)
{
    const TemporaryFolder folder;
    for (const char* name : {"game/Bootstrap", "game/Texts", "game/More", "bare/Bootstrap", "bare/Catalogue"})
        std::filesystem::create_directories(folder.Path() / name);
    // The first value has no quotes, stands behind a tab and ends in a blank and a carriage
    // return. Gone doesn't exist and is left out, ./More has to come out as game/More, and number
    // 4 names Texts again, which must not be listed twice.
    folder.Write("game/machine.cfg", "\"Catalogue Directory\"\tTexts \r\n"
                                     "\"Auxiliary 1 Catalogue Directory\" \"Gone\"\n"
                                     "\"Auxiliary 2 Catalogue Directory\" \"./More\"\n"
                                     "\"Auxiliary 4 Catalogue Directory\" \"Texts\"\n");
    const auto game = folder.Path() / "game";
    const auto expected = ElementsAre(game / "Texts", game / "More");
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(game / "Bootstrap"), expected);
    // With a slash at the end, parent_path of the standard library gives game/Bootstrap instead of
    // game, so this form needs care of its own.
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(game / "Bootstrap/"), expected);
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(game), expected);

    // There is no machine.cfg here, so the folder named Catalogue beside Bootstrap is taken.
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(folder.Path() / "bare/Bootstrap/"),
                ElementsAre(folder.Path() / "bare/Catalogue"));
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(folder.Path() / "none/here"), IsEmpty());
    EXPECT_THAT(CatalogueParser::FindDirectoriesFromBootstrap(""), IsEmpty());
}

TEST(CatalogueParser, SurvivesDamagedCatalogues)
{
    ReadMutations({"TAG OVERRIDE \"Agent Help 2 21 1\"\n\"Ball\" \"A \\\"toy\\\".\"\n",
                   "# x\nARRAY \"Agent Categories\" 40 \"self\" \"hand\"\n* y\n"},
                  [](std::string_view text) {
                      // Fresh maps for each text, or names of earlier texts would count against
                      // the limit below.
                      ClassifierNames::SpeciesNames species;
                      ClassifierNames::CategoryNames categories;
                      CatalogueParser::ParseText(text, species, &categories);
                      // A name needs at least its two quotes, so a text can't yield more names
                      // than half its bytes.
                      EXPECT_LE(species.size() + categories.size(), text.size() / 2);
                  });
}
