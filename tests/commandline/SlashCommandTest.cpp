#include "commandline/SlashCommand.h"

#include <gmock/gmock.h>

using testing::ElementsAreArray;

namespace {

/// The words of a line as they are meant, and as they were typed.
std::pair<std::vector<std::string>, std::vector<std::string>> Split(std::string_view line)
{
    std::pair<std::vector<std::string>, std::vector<std::string>> words;
    for (const SlashWord& word : SplitSlashCommand(line)) {
        words.first.push_back(word.text);
        words.second.emplace_back(word.typed);
    }
    return words;
}

} // namespace

TEST(SlashCommand, SplitsWordsOutsideQuotes)
{
    struct Case
    {
        const char* line;
        std::vector<std::string> words;
        std::vector<std::string> typed;
    };
    const Case cases[] = {
        {"/feed norn 5", {"/feed", "norn", "5"}, {"/feed", "norn", "5"}},
        {"/feed \"a  b\" c", {"/feed", "a  b", "c"}, {"/feed", "\"a  b\"", "c"}},
        {" /a\t b\r\nc ", {"/a", "b", "c"}, {"/a", "b", "c"}},
        {"/a \"\"", {"/a", ""}, {"/a", "\"\""}},
        {"/a b\"c d\"e", {"/a", "bc de"}, {"/a", "b\"c d\"e"}},
        {"/a \"open end ", {"/a", "open end "}, {"/a", "\"open end "}},
        {"/ help", {"/", "help"}, {"/", "help"}},
        {" \n", {}, {}},
    };
    for (const Case& c : cases) {
        const auto [words, typed] = Split(c.line);
        EXPECT_THAT(words, ElementsAreArray(c.words)) << c.line;
        EXPECT_THAT(typed, ElementsAreArray(c.typed)) << c.line;
    }
}

TEST(SlashCommand, FillsTheGapsOfASnippet)
{
    struct Case
    {
        const char* text;
        const char* arguments;
        const char* filled;
    };
    const Case cases[] = {
        {"targ %1 setv ov00 %2", "norn 5", "targ norn setv ov00 5"},
        {"targ %1 setv ov00 %2", "norn", "targ norn setv ov00 "},
        {"outv %1%%", "5", "outv 5%"},
        {"outs \"%*\" %9", "a \"b  c\" 3 4 5 6 7 8 nine", "outs \"a b  c 3 4 5 6 7 8 nine\" nine"},
        {"%*|%0 %x %%1 %", "%1", "%1|%0 %x %1 %"},
        {"[%*]", "", "[]"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(FillSnippet(c.text, SplitSlashCommand(c.arguments)), c.filled) << c.text;
}
