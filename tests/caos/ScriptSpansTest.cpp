#include "caos/ScriptSpans.h"

#include "SampleScripts.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

/// The scripts as "key first-end;".
std::string Describe(std::string_view text)
{
    std::string result;
    for (const ScriptSpan& span : ParseScriptSpans(text))
        result +=
            ScriptScopeKey(span) + ' ' + std::to_string(span.firstLine) + '-' + std::to_string(span.endLine) + ';';
    return result;
}

TEST(ScriptSpans, FollowTheLines)
{
    EXPECT_EQ(Describe("* only\n\nendm"), "");
    EXPECT_EQ(Describe("inst\nsetv va00 1\nscrp 1 2 3 4\nendm\nrscr\nkill targ"),
              "iscr 0-2;scrp 1 2 3 4 2-4;rscr 4-6;");
    EXPECT_EQ(Describe("\n* a\nSCRP +2,-15 1000 9 x\nscrp 2 15 1000\nEndm * end\n* b\niscr\n"),
              "scrp 2 -15 1000 9 2-3;iscr 3-5;iscr 6-8;");
}

TEST(ScriptSpans, HoldTheirLines)
{
    const auto spans = ParseScriptSpans("scrp 1 2 3 4\nendm\n\nscrp 1 2 3 5\nendm");
    EXPECT_EQ(FindScriptSpan(spans, 1), 0);
    EXPECT_EQ(FindScriptSpan(spans, 2), -1);
    EXPECT_EQ(FindScriptSpan(spans, 4), 1);
}

/// The event scripts as "[key|comments|header|body|closing]", with what lies between them.
std::string DescribeBlocks(std::string_view file)
{
    std::string result;
    std::size_t end = 0;
    for (const ScriptBlock& block : FindScriptBlocks(file)) {
        result += file.substr(end, block.start - end);
        result += '[' + ToString(block.key);
        for (const std::string_view part : {block.comments, block.header, block.body, block.closing})
            result += '|' + std::string(part);
        result += ']';
        end = block.End();
    }
    return result += file.substr(end);
}

TEST(ScriptBlocks, CutAFileAtItsEventScripts)
{
    EXPECT_EQ(DescribeBlocks("* file\r\n\r\ninst\r\n* one\r\n\r\n* two\r\nscrp 1 2 3 4\r\n\r\nstop\r\nendm\r\n\r\n"),
              "* file\r\n\r\ninst\r\n[1 2 3 4|* one\r\n\r\n* two\r\n|scrp 1 2 3 4\r\n|\r\nstop\r\n|endm\r\n]\r\n");
    // A comment with a blank line below it isn't the script's.
    EXPECT_EQ(DescribeBlocks("* file\n\nscrp 1 2 3 4\nendm"), "* file\n\n[1 2 3 4||scrp 1 2 3 4\n||endm]");
    // Without its end, a script goes up to the next one.
    EXPECT_EQ(DescribeBlocks("scrp 1 2 3 4\na\n* b\nscrp 1 2 3 5\nrscr\nc\nendm"),
              "[1 2 3 4||scrp 1 2 3 4\n|a\n|][1 2 3 5|* b\n|scrp 1 2 3 5\n||]rscr\nc\nendm");
}

TEST(ScriptBlocks, TheLastOfSeveralCounts)
{
    const auto blocks = FindScriptBlocks("scrp 1 2 3 4\na\nendm\nscrp 1 2 3 4\nb\nendm\nscrp 1 2 3 5");
    ASSERT_TRUE(FindScriptBlock(blocks, {1, 2, 3, 4}));
    EXPECT_EQ(FindScriptBlock(blocks, {1, 2, 3, 4})->body, "b\n");
    EXPECT_FALSE(FindScriptBlock(blocks, {1, 2, 3, 6}));
}

TEST(ScriptBlocks, ReadAnyBytes)
{
    ReadMutations(SampleScripts(GameVersion::Creatures3), [](std::string_view file) {
        std::size_t end = 0;
        for (const ScriptBlock& block : FindScriptBlocks(file)) {
            EXPECT_GE(block.start, end);
            end = block.End();
        }
        EXPECT_LE(end, file.size());
    });
}

} // namespace
