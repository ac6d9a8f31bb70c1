/*
 * Checks what is offered to finish a half-typed word. FindCompletionContext works out from the
 * text what is being typed, and FindCompletions then picks from the command table, the slash
 * commands or the substitutions. The fixture fills all three with a few words, so each test can
 * compare the whole list.
 */
#include "caos/Completion.h"

#include "caos/CAOSSyntax.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class CompletionTest : public testing::Test
{
protected:
    CompletionTest()
    {
        // Three names share the first word new:, which must be offered once.
        for (const char* name : {"targ", "targx", "new: simp", "new: slim", "new: comp", "dde: putv"}) {
            CAOSCommandInfo word;
            word.name = name;
            word.type = CAOSTokenType::Command;
            syntax.AddEntry(word);
        }
    }

    std::vector<std::string> Complete(std::string_view text, bool commandLine = false) const
    {
        return FindCompletions(FindCompletionContext(text, commandLine), syntax, {slashCommands, substitutions});
    }

    CAOSSyntax syntax;
    // Out of order and with help twice, as the result has to be sorted and free of doubles.
    std::vector<std::string> slashCommands{"snip", "help", "Hello", "help"};
    std::vector<std::string> substitutions{"norn", "egg"};
};

TEST_F(CompletionTest, CompletesWordsOfTheLanguage)
{
    EXPECT_THAT(Complete("setv TAR"), ElementsAre("targ", "targx"));
    // A word that is already complete isn't offered again.
    EXPECT_THAT(Complete("targ"), ElementsAre("targx"));
    EXPECT_THAT(Complete("targx"), IsEmpty());
    // After the blank a new word begins, and nothing is offered until a letter is typed.
    EXPECT_THAT(Complete("targ "), IsEmpty());
    EXPECT_THAT(Complete(""), IsEmpty());
    // Outside the command line a slash merely separates words, so t completes from the language.
    EXPECT_THAT(Complete("/t"), ElementsAre("targ", "targx"));
}

TEST_F(CompletionTest, CompletesNamesWordByWord)
{
    EXPECT_THAT(Complete("NEW"), ElementsAre("new:"));
    // Without a blank behind new: the whole names are offered, and with one, as below, just the
    // word that is still to be typed.
    EXPECT_THAT(Complete("new:"), ElementsAre("new: comp", "new: simp", "new: slim"));
    EXPECT_THAT(Complete("New: \tS"), ElementsAre("simp", "slim"));
    // The bracket breaks off the name, so s no longer continues new:.
    EXPECT_THAT(Complete("new: [s"), IsEmpty());
}

TEST_F(CompletionTest, CompletesWordsOfTheCommandLine)
{
    EXPECT_THAT(Complete("/", true), ElementsAre("Hello", "help", "snip"));
    EXPECT_THAT(Complete("/HE", true), ElementsAre("Hello", "help"));
    EXPECT_THAT(Complete("new: simp $", true), ElementsAre("egg", "norn"));
    EXPECT_THAT(Complete("$n", true), ElementsAre("norn"));
    EXPECT_THAT(Complete("ta", true), ElementsAre("targ", "targx"));
}

} // namespace
