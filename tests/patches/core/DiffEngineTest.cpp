#include "patches/core/DiffEngine.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <random>
#include <set>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A row as "=1 text", "+", "-", "~" or "." by its kind.
std::vector<std::string> Rows(const std::vector<DiffLine>& lines)
{
    std::vector<std::string> rows;
    for (const DiffLine& line : lines) {
        const char kind = "=+-~."[static_cast<int>(line.kind)];
        rows.push_back(kind + std::to_string(line.lineNumber) + " " + line.text);
    }
    return rows;
}

std::vector<std::vector<int>> Places(const std::vector<InlineChange>& changes)
{
    std::vector<std::vector<int>> places;
    for (const InlineChange& change : changes)
        places.push_back({change.line, change.start, change.length});
    return places;
}

std::vector<std::vector<int>> Places(const std::vector<DiffHunk>& hunks)
{
    std::vector<std::vector<int>> places;
    for (const DiffHunk& hunk : hunks)
        places.push_back({hunk.leftStart, hunk.leftEnd, hunk.rightStart, hunk.rightEnd});
    return places;
}

TEST(DiffEngine, SplitsAtLineFeeds)
{
    EXPECT_THAT(DiffEngine::SplitLines(""), IsEmpty());
    EXPECT_THAT(DiffEngine::SplitLines("\n"), ElementsAre(""));
    EXPECT_THAT(DiffEngine::SplitLines("a\r\r\nb\rc\n\nd\r"), ElementsAre("a\r", "b\rc", "", "d"));
}

TEST(DiffEngine, PutsTextsSideBySide)
{
    const DiffResult result =
        DiffEngine::Compute("same\r\nthe cat\r\nold\r\nolder\r\nkept", "new\nsame\nthe cut\nkept\n");
    EXPECT_THAT(Rows(result.leftLines), ElementsAre(".0 ", "=1 same", "~2 the cat", "-3 old", "-4 older", "=5 kept"));
    EXPECT_THAT(Rows(result.rightLines), ElementsAre("+1 new", "=2 same", "~3 the cut", ".0 ", ".0 ", "=4 kept"));
    EXPECT_THAT(Places(result.hunks), ElementsAre(ElementsAre(0, 0, 0, 0), ElementsAre(2, 4, 2, 4)));
    EXPECT_THAT(Places(result.leftInline), ElementsAre(ElementsAre(2, 5, 1)));
    EXPECT_THAT(Places(result.rightInline), ElementsAre(ElementsAre(2, 5, 1)));

    EXPECT_THAT(DiffEngine::Compute("", "").leftLines, IsEmpty());
    EXPECT_THAT(Places(DiffEngine::Compute("", "1\n2\n3").hunks), ElementsAre(ElementsAre(0, 2, 0, 2)));
}

TEST(DiffEngine, ComparesBytesOfLinesUpTo4096)
{
    const std::string line(4096, 'a');
    EXPECT_THAT(Places(DiffEngine::Compute(line, line.substr(1) + "b").leftInline),
                ElementsAre(ElementsAre(0, 4095, 1)));
    const DiffResult result = DiffEngine::Compute(line + "a", "b");
    EXPECT_EQ(result.leftLines[0].kind, DiffLineKind::Modified);
    EXPECT_THAT(result.leftInline, IsEmpty());
}

/// The numbered lines of one side, which must be the whole text again.
std::vector<std::string> Numbered(const std::vector<DiffLine>& lines)
{
    std::vector<std::string> texts;
    for (const DiffLine& line : lines) {
        if (line.kind == DiffLineKind::Padding)
            continue;
        texts.push_back(line.text);
        EXPECT_EQ(line.lineNumber, static_cast<int>(texts.size()));
    }
    return texts;
}

TEST(DiffEngine, KeepsCountInLongTextsWithThousandsOfChanges)
{
    std::mt19937 random(3);
    const auto line = [&] { return "setv va00 " + std::to_string(random() % 3000); };
    std::string left;
    std::string right;
    std::vector<std::string> leftLines;
    std::vector<std::string> rightLines;
    for (int i = 0; i < 20000; ++i) {
        leftLines.push_back(line());
        rightLines.push_back(random() % 2 ? leftLines.back() : line());
        left += leftLines.back() + "\n";
        right += rightLines.back() + "\n";
    }
    const DiffResult result = DiffEngine::Compute(left, right);
    EXPECT_EQ(Numbered(result.leftLines), leftLines);
    EXPECT_EQ(Numbered(result.rightLines), rightLines);
    ASSERT_EQ(result.leftLines.size(), result.rightLines.size());
    for (std::size_t i = 0; i < result.leftLines.size(); ++i) {
        const bool equal = result.leftLines[i].text == result.rightLines[i].text;
        ASSERT_TRUE(result.leftLines[i].kind != DiffLineKind::Equal || equal) << i;
    }
}

TEST(DiffEngine, MarksOnlyTheLargeBlockThatMoved)
{
    const auto lines = [](int first, int last) {
        std::string text;
        for (int i = first; i < last; ++i)
            text += i % 3 == 0 ? "endi\n" : "setv va00 " + std::to_string(i) + "\n";
        return text;
    };
    const DiffResult result =
        DiffEngine::Compute(lines(0, 9000), lines(0, 1000) + lines(4000, 9000) + lines(1000, 4000));
    const auto equal = std::ranges::count(result.leftLines, DiffLineKind::Equal, &DiffLine::kind);
    EXPECT_GE(equal, 6000);
}

TEST(DiffEngine, ComparesBytesWhileThatTakesNoGreatEffort)
{
    std::string left;
    std::string right;
    for (int i = 0; i < 10; ++i) {
        left += std::string(4000, 'a') + "\n";
        right += std::string(4000, 'b') + "\n";
    }
    const DiffResult result = DiffEngine::Compute(left + "the cat", right + "the cut");
    std::set<int> rows;
    for (const InlineChange& change : result.leftInline)
        rows.insert(change.line);
    // The first of the large changes is worth it, and the small one after them always is.
    EXPECT_THAT(rows, ElementsAre(0, 10));
}

TEST(DiffEngine, GivesUpALongComparisonWhenToldTo)
{
    std::mt19937 numbers(1);
    const auto text = [&] {
        std::string lines;
        for (int i = 0; i < 20'000; ++i)
            lines += std::to_string(numbers() % 50) + "\n";
        return lines;
    };
    std::stop_source source;
    source.request_stop();
    EXPECT_LT(DiffEngine::Compute(text(), text(), source.get_token()).leftLines.size(), 20'000U);
}

} // namespace
