#include "caos/CAOSToken.h"

#include "support/Mutations.h"

#include <gtest/gtest.h>

#include <string>

namespace {

/// The tokens as "kind:text" with bars between them; W word, N number, B byte string, S string, C comment, / line
/// break, O operator, ? anything else.
std::string Describe(std::string_view text, LineBreaks lineBreaks = LineBreaks::Separate,
                     Placeholders placeholders = Placeholders::None)
{
    std::string result;
    for (const CAOSToken& token : TokenizeCAOS(text, lineBreaks, placeholders)) {
        if (!result.empty())
            result += '|';
        result += "WNBSC/O?"[token.kind];
        if (token.kind != CAOSToken::Newline)
            result += token.text;
    }
    return result;
}

TEST(CAOSToken, CutsScripts)
{
    struct Case
    {
        std::string_view script;
        std::string_view tokens;
    };
    const Case cases[] = {
        {" ,\t, ", ""},
        {"setv va00 5\r\nendm", "Wsetv|Wva00|N5|/|Wendm"},
        {"\r\r\n\n", "/|/|/"},
        {"new: simp a:b stm# drv! wrt+", "Wnew:|Wsimp|Wa:|Wb|Wstm#|Wdrv!|Wwrt+"},
        {"12ab 5. .5 -.5 -5 - 5 1.2.3", "N12|Wab|N5|?.|N.5|N-.5|N-5|?-|N5|N1.2|N.3"},
        {"%102 %2", "N%10|N2|?%|N2"},
        {"== <> <= >= != {}", "O=|O=|O<>|O<=|O>=|?!|O=|O{|O}"},
        {"'a' '\\n' '' 'ab '\xC3\xA9'", "N'a'|N'\\n'|N''|N'a|Wb|N'\xC3\xA9'"},
        {"'\n'", "N'|/|N'"},
        {R"(outs"a * \" b"*c)", R"(Wouts|S"a * \" b"|C*c)"},
        {"anim[0 1 \"]x", "Wanim|B[0 1 \"]|Wx"},
        {"\"open\nend", "S\"open\nend"},
        {"\"open\\", "S\"open\\"},
        {"[open", "B[open"},
        {"\"", "S\""},
        {"* one\r\n* two", "C* one|/|C* two"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Describe(c.script), c.tokens) << c.script;
}

TEST(CAOSToken, KnowsThePlaceholdersOfSnippets)
{
    EXPECT_EQ(Describe("enum %* va%1 5%%*c", LineBreaks::Separate, Placeholders::OfSnippets),
              "Wenum|N%*|Wva%1|N5|N%%|C*c");
    EXPECT_EQ(Describe("enum %* va%1"), "Wenum|?%|C* va%1");
}

TEST(CAOSToken, EndsOpenLiteralsWithTheirLine)
{
    EXPECT_EQ(Describe("\"open\r\nend [0 1\nend", LineBreaks::EndStatements), "S\"open|/|Wend|B[0 1|/|Wend");
    EXPECT_EQ(Describe("\"open\\\nend\"", LineBreaks::EndStatements), "S\"open\\\nend\"");
}

TEST(CAOSToken, KnowsPlaces)
{
    const auto tokens = TokenizeCAOS("a\r\n  \"x\ny\" b\rc");
    ASSERT_EQ(tokens.size(), 6U);
    const CAOSToken& text = tokens[2];
    EXPECT_EQ(text.line, 3) << "a literal carries the line on which it ends";
    EXPECT_EQ(text.column, 3) << "and the column at which it begins";
    EXPECT_EQ(text.offset, 5U);
    EXPECT_EQ(tokens[3].line, 3);
    EXPECT_EQ(tokens[3].column, 4);
    EXPECT_EQ(tokens[5].line, 4);
    EXPECT_EQ(tokens[5].column, 1);
}

TEST(CAOSToken, GetsThroughALineOfManyStrings)
{
    constexpr std::size_t kCount = 500'000;
    std::string line;
    for (std::size_t i = 0; i < kCount; ++i)
        line += "\"a string of thirty characters\" ";
    // Looking for the end of the line again after each string would take minutes.
    EXPECT_EQ(TokenizeCAOS(line).size(), kCount);
}

TEST(CAOSToken, ReadsAnyBytes)
{
    const std::string script = "scrp 1 2 3 4\r\n doif va00 <> 'x' outs \"a\\\"b\" anim [1 2] * c\n endi\n{%01 -.5}";
    ReadMutations({script}, [](std::string_view text) {
        std::size_t end = 0;
        for (const CAOSToken& token : TokenizeCAOS(text)) {
            ASSERT_GE(token.offset, end);
            ASSERT_LE(token.End(), text.size());
            ASSERT_EQ(text.substr(end, token.offset - end).find_first_not_of(" \t,\n"), std::string_view::npos);
            end = token.End();
        }
    });
}

} // namespace
