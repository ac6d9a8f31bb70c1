#include "caos/ScriptPlace.h"

#include "SampleScripts.h"
#include "caos/CAOSReference.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

/// A script with a place in it, written as a bar before the character.
struct Marked
{
    explicit Marked(std::string_view marked) : position(marked.find('|')), text(marked) { text.erase(position, 1); }

    std::size_t position;
    std::string text;
};

std::string Describe(const ArgumentPlace& place)
{
    return place.name.empty() ? "-" : std::string(place.name) + '/' + std::to_string(place.index);
}

class ScriptPlaceTest : public testing::Test
{
protected:
    ScriptPlaceTest() { m_reference.LoadFromSyntax(m_syntax); }

    std::string Number(std::string_view marked, const CAOSSyntax& syntax) const
    {
        const Marked script(marked);
        const ScriptPlace place(script.text, script.position, syntax);
        const auto number = place.Number();
        return number ? std::string(number->text) + ' ' + Describe(number->command) + ' ' + Describe(number->value)
                      : std::string();
    }

    std::string Command(std::string_view marked) const
    {
        const Marked script(marked);
        return ScriptPlace(script.text, script.position, m_syntax).CommandName(m_reference);
    }

    std::string Classifier(std::string_view marked) const
    {
        const Marked script(marked);
        const auto key = ScriptPlace(script.text, script.position, m_syntax).Classifier();
        return key ? ToString(*key) : std::string();
    }

    /// The place that the jump from the mark leads to, with the word there.
    std::string Jump(std::string_view marked) const
    {
        const Marked script(marked);
        const auto jump = ScriptPlace(script.text, script.position, m_syntax).Jump();
        if (!jump)
            return "none";
        const auto target = FindLabel(script.text, script.position, *jump);
        return target ? script.text.substr(*target, 9) : "nowhere";
    }

    const CAOSSyntax m_syntax = InstalledSyntax(GameVersion::Creatures3);
    CAOSReference m_reference;
};

TEST_F(ScriptPlaceTest, FindsWhatANumberIsFor)
{
    struct Case
    {
        std::string_view script;
        std::string_view number; ///< with the command's and the value's argument
    };
    const Case cases[] = {
        {"attr |3", "3 attr/0 -"},
        {"ATTR 1|92", "192 attr/0 -"},
        {"enum 2 15 |1000", "1000 enum/2 -"},
        {"enum 2\n|15 1000", "15 enum/1 -"},
        {"NEW: simp |2 3 4 \"x\" 1 0 0", "2 new: simp/0 -"},
        {"new: simp 2 3 4 \"x\" |1 0 0", "1 - -"},
        {"altr room targ |5 1", "5 altr/1 room/1"},
        {"doif attr eq |4", "4 doif/0 attr/0"},
        {"doif va00 eq 1 and chem |35 gt 0.5", "35 doif/0 chem/0"},
        {"doif va00 eq \"x\" and chem |35 gt 0.5", "35 - chem/0"},
        {"setv va00 |-1.5", "-1.5 setv/1 va00/0"},
        {"|12", "12 - -"},
        {"setv va0|0 1", ""},
        {"gsub |12ab", ""},
        {"outs \"|1\"", ""},
        {"* |1", ""},
        {"seta va00 {|1}", ""},
        {"enum 2| 15 1000", ""},
        {"enum 2 15 1000|", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Number(c.script, m_syntax), c.number) << c.script;
    EXPECT_EQ(Number("setv attr |4", InstalledSyntax(GameVersion::Creatures1)), "4 setv/1 attr/0");
}

TEST_F(ScriptPlaceTest, KnowsCommandsOfSeveralWords)
{
    struct Case
    {
        std::string_view script;
        std::string_view name;
    };
    const Case cases[] = {
        {"new: |SIMP 1 2 3", "new: simp"},
        {"|new: simp 1 2 3", "new"},
        {"stim sho|u 5 1", "stim shou"},
        {"|stim shou 5 1", "stim shou"},
        {"mesg |wrt+ targ 1 0 0 0", "mesg wrt+"},
        {"stim\n|shou", "shou"},
        {"setv va00 |Attr", "attr"},
        {"* |attr", ""},
        {"outs \"|attr\"", ""},
        {"gsub |attr", ""},
        {"attr| 1", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Command(c.script), c.name) << c.script;
}

TEST_F(ScriptPlaceTest, TellsValuesFromCommands)
{
    const Marked value("doif |attr eq 1"), command("|attr 1"), secondWord("setv va00 prt: |from 1");
    EXPECT_TRUE(ScriptPlace(value.text, value.position, m_syntax).IsValue());
    EXPECT_FALSE(ScriptPlace(command.text, command.position, m_syntax).IsValue());
    EXPECT_TRUE(ScriptPlace(secondWord.text, secondWord.position, m_syntax).IsValue());
}

TEST_F(ScriptPlaceTest, FindsClassifiers)
{
    struct Case
    {
        std::string_view script;
        std::string_view classifier;
    };
    const Case cases[] = {
        {"|enum 2 15 1000", "2 15 1000 0"},
        {"enum 2 15 |1000", "2 15 1000 0"},
        {"scrp |2 15 1000 9", "2 15 1000 0"},
        {"scrp 2 15 1000 |9", ""},
        {"doif totl 2 |15 1000 gt 0", "2 15 1000 0"},
        {"new: |simp 2 15 1000 \"x\" 1 0 0", "2 15 1000 0"},
        {"enum 2 va00 |1000", ""},
        {"|enum 2 15", ""},
        {"|enum 2 15\n1000", ""},
        {"enum 2 15 99999999999|9", ""},
        {"* |enum 2 15 1000", ""},
        {"setv va00 |1", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Classifier(c.script), c.classifier) << c.script;
}

TEST_F(ScriptPlaceTest, JumpsBetweenSubroutinesAndCalls)
{
    struct Case
    {
        std::string_view script;
        std::string_view target;
    };
    const Case cases[] = {
        {"gsub |fred subr FRED retn", "subr FRED"},
        {"|gsub fred * subr fred\nsubr fred retn", "subr fred"},
        {"gsub fredy gsub fred subr |fred", "gsub fred"},
        {"gsub |12ab subr 12ab", "subr 12ab"},
        {"gsub |fred", "nowhere"},
        {"scrp 1 2 3 4\nsubr fred\nendm\nscrp 1 2 3 5\ngsub |fred\nsubr FRED\nendm", "subr FRED"},
        {"scrp 1 2 3 4\nsubr fred\nendm\nscrp 1 2 3 5\ngsub |fred\nendm", "subr fred"},
        {"setv |va00 1", "none"},
        {"gsub\n|fred", "none"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Jump(c.script), c.target) << c.script;
}

TEST_F(ScriptPlaceTest, ReadsDamagedScriptsWithoutHarm)
{
    const std::string script = "new: simp 2 15 12ab \"x\"\ngsub fred enum 2 15 1000 doif chem 5 eq -1 subr fred";
    const auto read = [&](std::string_view text) {
        for (std::size_t position = 0; position <= text.size(); position += 3) {
            const ScriptPlace place(std::string(text), position, m_syntax);
            place.CommandName(m_reference);
            place.IsValue();
            place.Classifier();
            const auto number = place.Number();
            EXPECT_TRUE(!number || number->text == place.Word());
            const auto jump = place.Jump();
            EXPECT_TRUE(!jump || !jump->label.empty());
        }
    };
    ReadMutations({script}, read, 500);
}

} // namespace
