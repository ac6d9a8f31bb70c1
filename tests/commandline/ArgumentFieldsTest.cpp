#include "commandline/ArgumentFields.h"

#include <gtest/gtest.h>

using Landing = ArgumentFields::Landing;

namespace {

/// A line in which the user has filled in the fields of "/do", as far as there are texts for them.
struct FilledLine
{
    FilledLine(const char* snippetText, const std::vector<std::string>& texts)
        : fields("do", snippetText), line(fields.MakeLine())
    {
        for (std::size_t i = 0; i < texts.size(); ++i) {
            const TextSelection field = fields.Enter(i, Landing::SelectWhole);
            const int length = field.End() - field.Start();
            line.replace(static_cast<std::size_t>(field.Start()), static_cast<std::size_t>(length), texts[i]);
            EXPECT_TRUE(fields.NoteDeletion(field.Start(), length));
            EXPECT_TRUE(fields.NoteInsertion(field.Start(), static_cast<int>(texts[i].size())));
            fields.SetEdited(true);
        }
    }

    ArgumentFields fields;
    std::string line;
};

TEST(ArgumentFields, ASnippetHasAFieldForEachNumberUpToItsHighest)
{
    const std::pair<const char*, const char*> cases[] = {
        {"targ %1 setv ov00 %2 %*", "/do %1 %2"},
        {"outv %3", "/do %1 %2 %3"},
        {"%2 %%4 %0 %x %", "/do %1 %2"},
        {"outs \"%*\"", "/do %*"},
        {"outv 1 %%*", "/do"},
    };
    for (const auto& [text, line] : cases)
        EXPECT_EQ(ArgumentFields("do", text).MakeLine(), line);
}

TEST(ArgumentFields, AFieldStaysOneArgumentWhateverIsInIt)
{
    struct Case
    {
        const char* snippet;
        std::vector<std::string> texts;
        const char* entry;
    };
    const Case cases[] = {
        {"%1 %2", {"norn", "5"}, "/do norn 5"},
        {"%1 %2", {"\"a b\"", "x\"c d\"y"}, "/do \"a b\" x\"c d\"y"},
        {"%1 %2", {"my friend", "ä\tö"}, "/do \"my friend\" \"ä\tö\""},
        {"%1 %2", {"a \"b c\" d", "\"open"}, "/do \"a b c d\" \"open\""},
        {"%1 %*", {"a b"}, "/do a b"}, // The last one takes all the others.
        {"%*", {"a b"}, "/do a b"},
        {"%*", {}, "/do"},
        {"outv 1", {}, "/do"},
    };
    for (const Case& test : cases) {
        const FilledLine filled(test.snippet, test.texts);
        EXPECT_FALSE(filled.fields.FindMissing());
        EXPECT_EQ(filled.fields.MakeEntry(filled.line), test.entry);
    }
    EXPECT_EQ(FilledLine("%1 %2 %*", {"a"}).fields.FindMissing(), 1u);
}

TEST(ArgumentFields, ArrowsLeadThroughWhatIsFilledInAndOverWhatIsNot)
{
    ArgumentFields fields = FilledLine("%1 %2 %3", {"ab", "cd"}).fields; // "/do ab cd %3"
    fields.Enter(0, Landing::AtEnd);
    const auto move = [&](int anchor, int caret, Direction direction, bool extend = false, bool far = false) {
        return fields.Move({anchor, caret}, direction, extend, far);
    };
    constexpr auto kBack = Direction::Back;
    constexpr auto kForward = Direction::Forward;
    const std::optional<TextSelection> byItself;

    EXPECT_EQ(move(6, 6, kForward), (TextSelection{7, 7}));
    EXPECT_EQ(move(7, 7, kForward), byItself);
    EXPECT_EQ(move(7, 7, kForward, false, true), (TextSelection{9, 9}));
    EXPECT_EQ(move(9, 9, kForward, true), (TextSelection{9, 9})) << "no selection leaves the field";
    EXPECT_EQ(move(9, 8, kBack, true), byItself);
    EXPECT_EQ(move(9, 8, kBack, true, true), (TextSelection{9, 7}));
    EXPECT_EQ(move(7, 9, kBack), (TextSelection{7, 7})) << "leaves the selection at its start";
    EXPECT_EQ(move(9, 9, kForward), (TextSelection{10, 12})) << "an untouched field is selected whole";
    EXPECT_EQ(move(10, 12, kForward), (TextSelection{10, 12}));
    EXPECT_EQ(move(10, 12, kBack), (TextSelection{9, 9}));
    EXPECT_EQ(move(2, 2, kBack), (TextSelection{9, 9})) << "back into the field";
}

} // namespace
