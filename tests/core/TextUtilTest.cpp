#include "core/TextUtil.h"

#include "core/WebAddress.h"

#include <gtest/gtest.h>

TEST(TextUtil, EscapesHtml)
{
    EXPECT_EQ(HtmlEscape("a<b & \"c\">'d'"), "a&lt;b &amp; &quot;c&quot;&gt;'d'");
    EXPECT_EQ(HtmlEscape("\"<", false), "\"&lt;");
}

TEST(TextUtil, EndsEachLineWithALineFeed)
{
    EXPECT_EQ(WithLineFeeds("a\r\nb\rc\nd\r\r\n"), "a\nb\nc\nd\n\n");
    EXPECT_EQ(WithLineFeeds("a\r"), "a\n");
}

TEST(TextUtil, ReadsWholeIntegersOnly)
{
    struct Case
    {
        const char* text;
        bool whole;
        int value;
    };
    const Case cases[] = {
        {" 42", true, 42},        {"+7", true, 7},    {"007", true, 7},   {"-2147483648", true, -2147483647 - 1},
        {"2147483648", false, 1}, {"42 ", false, 42}, {"0x1F", false, 0}, {"", false, 1},
        {"abc", false, 1},        {"+-3", false, 1}};
    for (const Case& c : cases) {
        int value = 1;
        EXPECT_EQ(TryParseInt(c.text, value), c.whole) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
}

TEST(TextUtil, QuotesForEachGame)
{
    EXPECT_EQ(QuoteStr(GameVersion::Creatures1, "X: "), "[X: ]");
    EXPECT_EQ(QuoteStr(GameVersion::Creatures2, "a"), "[a]");
    EXPECT_EQ(QuoteStr(GameVersion::Creatures3, ""), "\"\"");
    EXPECT_EQ(QuoteStr(GameVersion::SeaMonkeys, "a"), "\"a\"");
}

TEST(TextUtil, FoldsOnlyAsciiLetters)
{
    EXPECT_EQ(ToLower("DOIF Targ \xC9"), "doif targ \xC9");
    EXPECT_TRUE(EqualsNoCase("New:", "nEW:"));
    EXPECT_FALSE(EqualsNoCase("new", "new:"));
}

TEST(WebAddress, EncodesThePage)
{
    EXPECT_EQ(WikiAddress("https://x/%s?a=%d", "wrt+: simp/50%s"), "https://x/wrt%2B:%20simp%2F50%25s?a=%d");
}

TEST(WebAddress, NamesAFileWhateverItIsCalled)
{
    EXPECT_EQ(FileAddress("/home/J\xC3\xB6rg M/100%#1?/a_b-c.html"),
              "file:///home/J%C3%B6rg%20M/100%25%231%3F/a_b-c.html");
    EXPECT_EQ(FileAddress("/\xE9~"), "file:///%E9~");
}
