#include "editor/TextPlaces.h"

#include <gmock/gmock.h>

#include <span>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

TEST(TextPlaces, AChangeCoversJustWhatDiffersInWholeCharacters)
{
    struct Case
    {
        std::string_view oldText;
        std::string_view newText;
        std::string_view removed;
        std::string_view added;
    };
    const Case cases[] = {
        {"one two three", "one 2 three", "two", "2"},
        {"same", "same", "", ""},
        {"", "new", "", "new"},
        {"aaa", "aa", "a", ""},
        {"aXa", "a", "Xa", ""},
        {"x\u00e9y", "x\u00e8y", "\u00e9", "\u00e8"}, // the same first byte
        {"x\u00e9y", "x\u0129y", "\u00e9", "\u0129"}, // the same last byte
        {"x\u00e9", "x", "\u00e9", ""},
    };
    for (const Case& c : cases) {
        const TextChange change = FindChange(c.oldText, c.newText);
        EXPECT_EQ(c.oldText.substr(change.start, change.oldEnd - change.start), c.removed) << c.oldText;
        EXPECT_EQ(c.newText.substr(change.start, change.newEnd - change.start), c.added) << c.oldText;
        EXPECT_EQ(c.oldText.substr(change.oldEnd), c.newText.substr(change.newEnd)) << c.oldText;
    }
}

struct MappedPlace
{
    std::string_view oldText; ///< with a bar at the place
    std::string_view newText;
};

void ExpectPlaces(std::span<const MappedPlace> cases, decltype(MapReformatPosition) map)
{
    for (const MappedPlace& c : cases) {
        std::string oldText(c.oldText);
        std::string newText(c.newText);
        const std::size_t oldPlace = oldText.find('|');
        const std::size_t newPlace = newText.find('|');
        oldText.erase(oldPlace, 1);
        newText.erase(newPlace, 1);
        EXPECT_EQ(map(oldText, newText, oldPlace), newPlace) << c.oldText;
    }
}

TEST(TextPlaces, ANewLayoutKeepsPlacesByTheirWords)
{
    const MappedPlace cases[] = {
        {"reps 2 over repe| endm", "reps 2\n\tover\nrepe|\nendm"},
        {"reps 2  | over", "reps 2\n\t|over"},
        {"|  endm", "|endm"},
        {"en|dm", "  en|dm"},
        {"endm,|", "endm|"},
        {"  |", "|"},
    };
    ExpectPlaces(cases, MapReformatPosition);
    ExpectPlaces(cases, MapReformatCaret);
}

TEST(TextPlaces, ANewLayoutKeepsTheCaretOnItsBlankLine)
{
    const MappedPlace cases[] = {
        {"a b\n|\n\nendm", "a\nb\n|\n\nendm"},
        {"a\n\n|\n\nendm", "a\n|endm"}, // The blank lines are gone.
        {"a \n|", "a\n|"},
        {"a, | \n  b", "a|\nb"},
        {"\n|\na", "\n|\na"},
        {"\n|", "|"},
        {"a\n  |b", "a\n|b"},
    };
    ExpectPlaces(cases, MapReformatCaret);
}

TEST(TextPlaces, AMovedLineIsFoundWhereItIsNearest)
{
    const std::string_view text = "endi\r\na\n\nendi\nb\nendi";
    EXPECT_EQ(FindMovedLine(text, "endi", 1), 0);
    EXPECT_EQ(FindMovedLine(text, "endi", 4), 3) << "the upper one of two";
    EXPECT_EQ(FindMovedLine(text, "endi", 90), 5);
    EXPECT_EQ(FindMovedLine(text, "endi ", 4), 4) << "only equal lines count";
    EXPECT_EQ(FindMovedLine(text, "", 4), 4);
    EXPECT_EQ(FindMovedLine(text, "gone", 90), 5);
    EXPECT_EQ(FindMovedLine("", "gone", 3), 0);
}

TEST(TextPlaces, WordsCountOnlyWhole)
{
    EXPECT_THAT(FindWholeWords("va00 VA00, va001 xva00 va00_ [va00]", "Va00"),
                ElementsAre(Pair(0, 4), Pair(5, 9), Pair(30, 34)));
    EXPECT_THAT(FindWholeWords("", "a"), IsEmpty());
    EXPECT_THAT(FindWholeWords("a", ""), IsEmpty());
}

} // namespace
