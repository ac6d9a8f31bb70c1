#include "caos/ScriptSpans.h"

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

} // namespace
