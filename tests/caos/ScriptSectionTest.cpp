#include "caos/ScriptSection.h"

#include "SampleScripts.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

/// The sections as "I(text)", "R(text)" and "E family genus species event(text)".
std::string Describe(std::string_view script)
{
    std::string result;
    for (const ScriptSection& section : ParseScriptSections(script)) {
        result += "IRE"[static_cast<int>(section.kind)];
        if (section.kind == ScriptSectionKind::Event)
            result += ' ' + ToString(section.key);
        else
            EXPECT_EQ(section.key, ScriptKey{});
        result += '(' + section.text + ')';
    }
    return result;
}

TEST(ScriptSection, CutsAFileIntoItsScripts)
{
    struct Case
    {
        std::string_view file;
        std::string_view sections;
    };
    const Case cases[] = {
        {"", ""},
        {" ,\n, ", ""},
        {"inst\nslow \n", "I(inst\nslow)"},
        {"* installer\nnew: simp 2 3 4 \"x\" 1 0 0\nscrp 2 3 4 9\n  outs \"hi\"\nendm\nrscr\n  enum 2 3 4 kill targ "
         "next\n",
         "I(* installer\nnew: simp 2 3 4 \"x\" 1 0 0)E 2 3 4 9(\n  outs \"hi\")R(\n  enum 2 3 4 kill targ next)"},
        {"SCRP,1,2,3,4,inst,endm", "E 1 2 3 4(,inst)"},
        {"scrp 1 * family\n2 3 4 endm iscr rscr", "E 1 2 3 4()"},
        {"scrp 1 2 3 4 a scrp 1 2 3 5 b", "E 1 2 3 4( a)E 1 2 3 5( b)"},
        {"outs \"endm\" 'endm' [rscr] * iscr\nscrpt", "I(outs \"endm\" 'endm' [rscr] * iscr\nscrpt)"},
        {"a scrp 1 2 x 4 b", "I(a scrp 1 2 x 4 b)"},
        {"a endm b", "I(a b)"},
        {"* c\r\nendm setv va00 1", "I(* c\r\n setv va00 1)"},
        {"iscr a endm b scrp 1 1 1 1", "I( a)I( b)E 1 1 1 1()"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Describe(c.file), c.sections) << c.file;
}

TEST(ScriptSection, ReadsAnyBytes)
{
    ReadMutations(SampleScripts(GameVersion::Creatures3), [](std::string_view file) {
        std::size_t size = 0;
        for (const ScriptSection& section : ParseScriptSections(file))
            size += section.text.size();
        EXPECT_LE(size, file.size());
    });
}

TEST(ScriptKey, ReadsOnlyWhatItWrites)
{
    const ScriptKey key{2, 13, -4, 65535};
    EXPECT_EQ(ToString(key), "2 13 -4 65535");
    EXPECT_EQ(ParseScriptKey("2 13 -4 65535"), key);
    for (const char* text : {"", "1 2 3", "1 2 3 4 5", "1 2 3 4 ", " 1 2 3 4", "1  2 3 4", "1 2 3 x",
                             "1 2 3 4294967296", "01 2 3 4", "1 2 3\n4"})
        EXPECT_FALSE(ParseScriptKey(text)) << text;
}

} // namespace
