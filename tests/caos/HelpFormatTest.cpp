/*
 * Checks how help text with simple markup is shown, as plain text by CleanHelpMarkup and as HTML
 * by FormatHelpAsHtml, and how FormatSyntaxHtml adds types to a syntax line. Two tests use very
 * long input, where work or nesting that grows with each open tag would show.
 */
#include "caos/CAOSReference.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(HelpFormat, CleansMarkup)
{
    // A br becomes one line break and a p two, but breaks at the end are dropped. A < that begins
    // no known tag stays as it is, and an @ goes even where its partner is missing.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"Line one<BR>Line two<p>Next<br/>end", "Line one\nLine two\n\nNext\nend"},
        {"a <b>bold</b> <i>word</i><br />", "a bold word"},
        {"a<3, x<font color=red>y", "a<3, x<font color=red>y"},
        {"a <b", "a <b"},
        {"see @#targ@ and @ownr@", "see targ and ownr"},
        {"open @rest of it", "open rest of it"},
        {"end@", "end"},
        {"end@#", "end"},
    };
    for (const auto& [text, plain] : cases)
        EXPECT_EQ(CAOSReference::CleanHelpMarkup(text), plain);
}

TEST(HelpFormat, LinksCommandsAndShowsPlainSigns)
{
    // Only names between @# and @ become links, and only if the command is known. A < that begins
    // no known tag is escaped, while > and entities that are already there are left alone.
    const std::pair<const char*, const char*> cases[] = {
        {"@#TARG@ @#nosuch@ @targ@", "<a href=\"cmd:targ\">TARG</a> nosuch targ"},
        {"a<br>b<b>c</b><p>", "a<br>b<b>c</b><p>"},
        {"x < 3 and y <> 4", "x &lt; 3 and y &lt;> 4"},
        {"a <b and c> d <", "a &lt;b and c> d &lt;"},
        {"<iframe src=x><script>", "&lt;iframe src=x>&lt;script>"},
        {"@#targ", "<a href=\"cmd:targ\">targ</a>"},
        {"@#", ""},
        {"caf\xC3\xA9 &amp;", "caf\xC3\xA9 &amp;"},
    };
    for (const auto& [text, html] : cases) {
        // The function knows just the lower-case name, so @#TARG@ must be looked up in lower case
        // while the text shown keeps its capitals.
        EXPECT_EQ(CAOSReference::FormatHelpAsHtml(text, [](const std::string& name) { return name == "targ"; }), html);
    }
}

TEST(HelpFormat, GetsThroughLongTextOfOpenTags)
{
    std::string text;
    while (text.size() < 8'000'000)
        text += "<b";
    // Looking for the end of each tag again would take minutes.
    EXPECT_EQ(CAOSReference::CleanHelpMarkup(text), text);
    // Each <b without an end grows from two characters to the five of &lt;b, so 8,000,000 become
    // 20,000,000.
    EXPECT_EQ(CAOSReference::FormatHelpAsHtml(text, nullptr).size(), text.size() / 2 * 5);
}

TEST(HelpFormat, PassesOnNoMoreTagsInsideEachOtherThanCanBeShown)
{
    // Opens 20,000 tags inside each other before closing any.
    std::string text;
    for (const char* tag : {"<b>", "</b>"})
        for (int i = 0; i < 20'000; ++i)
            text += tag;
    const std::string html = CAOSReference::FormatHelpAsHtml("a" + text + "<br>z", nullptr);
    // The surplus tags must be gone, yet the text before and behind them has to arrive.
    EXPECT_LE(std::ranges::count(html, '<'), 1000);
    EXPECT_TRUE(html.starts_with("a<b><b>") && html.ends_with('z'));
}

TEST(HelpFormat, ShowsSyntaxWithTypes)
{
    const char* const line = "NEW: SIMP family <g>";
    // The command's two words are skipped first, then each letter gives the type of one parameter:
    // i is an integer, a an agent and s a string.
    EXPECT_EQ(FormatSyntaxHtml(line, "new: simp", "command", "ii"),
              "NEW: SIMP <i>(command)</i> family <i>(integer)</i> &lt;g&gt; <i>(integer)</i>");
    // The index counts from 0, so 1 colours the second parameter. An empty type adds nothing
    // behind the command.
    EXPECT_EQ(FormatSyntaxHtml(line, "new: simp", "", "ai", 1, "#ff0000"),
              "NEW: SIMP family <i>(agent)</i><font color=\"#ff0000\"> &lt;g&gt; <i>(integer)</i></font>");
    // Three letters don't fit two parameter words, so the types stand alone. Index 5 lies past the
    // end and colours nothing.
    EXPECT_EQ(FormatSyntaxHtml(line, "new: simp", "", "iis", 5, "red"),
              "NEW: SIMP <i>(integer)</i> <i>(integer)</i> <i>(string)</i>");
    EXPECT_EQ(FormatSyntaxHtml(line, "new: simp", "flow", ""), "NEW: SIMP <i>(flow)</i>");
    EXPECT_EQ(FormatSyntaxHtml("TARG", "a b c", "", "x", 0), "TARG <i>(unknown)</i>");
    EXPECT_EQ(FormatSyntaxHtml(" \t ", "targ", "command", "i"), " \t ");
    EXPECT_STREQ(TokenTypeToString(CAOSTokenType::Operator), "operator");
    // A value outside the enumeration must still give a text.
    EXPECT_STREQ(TokenTypeToString(static_cast<CAOSTokenType>(-1)), "unknown");
}
