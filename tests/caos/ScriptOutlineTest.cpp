#include "caos/ScriptOutline.h"

#include "caos/ScriptDefinitions.h"

#include <gtest/gtest.h>

namespace {

TEST(ScriptOutline, FindsScriptsAndTheirNames)
{
    struct Case
    {
        std::string_view text;
        std::string_view signature;
    };
    const Case cases[] = {
        {"", ""},
        {"*#CLASS 2 15 1000 - Robot\niscr\nscrp 2 15 1000 1\nsubr move\nendm\nrscr",
         "C2,15,1000=Robot;I1;R5;E2,15,1000,1@2{move:3,};"},
        // What counts as a script.
        {"  SCRP 1,2,3,4 5 * more\r\n\tSUBR Go\r\nsubr\r\n*# endm\r\nendm\r\nsubr late", "E1,2,3,4@0{Go:1,};"},
        {"scrp 1 2 3 4\nscrp 1 2 3\nsubr a\nscrp x 2 3 4\nsubr b", "E1,2,3,4@0{};"},
        {"scrp 1 2 3 4\nscrp 1 2 3 4\nrscr\nsubr a", "R2;E1,2,3,4@0{};E1,2,3,4@1{};"},
        // What counts as a name.
        {"*# Class 1, 2 3 -a - b \r\n*#script 1 2 +3 -4 - c", "C1,2,3=a - b;S1,2,3,-4=c;"},
        {"*#CLASS 1 2 3 - old\n*#CLASS 1 2 3 - new\n*#CLASS 1 2 3 -  ", "C1,2,3=new;"},
        {"*#CLASS 1 2 3 none\n*#CLASS 1 2 - x\n*#VAR va00 - x\n* #CLASS 1 2 3 - x", ""},
    };
    for (const Case& c : cases) {
        ScriptOutline outline;
        outline.ParseDocument("scrp 9 9 9 9\n*#CLASS 9 9 9 - gone");
        outline.ParseDocument(c.text);
        EXPECT_EQ(outline.ComputeStructureSignature(), c.signature) << c.text;
    }
}

TEST(ScriptDefinitions, GoWhereTheyCount)
{
    struct Case
    {
        std::string_view before;
        std::string_view after;
    };
    const Case cases[] = {
        {"", "*#CLASS 2 15 1000 - Robot\n"},
        {"inst", "*#CLASS 2 15 1000 - Robot\ninst"},
        {"* a\n* b\n\n*#VAR va00\n* c\ninst\n*#x", "* a\n* b\n\n*#VAR va00\n*#CLASS 2 15 1000 - Robot\n* c\ninst\n*#x"},
        {"*#VAR va00", "*#VAR va00\n*#CLASS 2 15 1000 - Robot"},
        {"*#CLASS 2 15 100 - x\r\n", "*#CLASS 2 15 100 - x\r\n*#CLASS 2 15 1000 - Robot\n"},
        // Of several the last one counts, however it is written.
        {"*#CLASS 2 15 1000 - a\ninst\n  *# class  2,15,+1000 -b\r\nendm",
         "*#CLASS 2 15 1000 - a\ninst\n*#CLASS 2 15 1000 - Robot\r\nendm"},
        {"*#SCRIPT 2 15 1000 0 - x\n*#CLASS 2 15 1000", "*#SCRIPT 2 15 1000 0 - x\n*#CLASS 2 15 1000 - Robot"},
    };
    for (const Case& c : cases) {
        const TextReplacement edit = PlaceDefinition(c.before, {ScriptDefinition::Class, {2, 15, 1000, 0}, "Robot"});
        std::string text(c.before);
        EXPECT_EQ(text.replace(edit.start, edit.end - edit.start, edit.text), c.after);
    }
}

TEST(ScriptDefinitions, NamesStayInTheirComment)
{
    EXPECT_EQ(FormatDefinitionLine({ScriptDefinition::Script, {2, 15, -1, 9}, "Robot\r\n\nkill targ"}),
              "*#SCRIPT 2 15 -1 9 - Robot kill targ");
}

} // namespace
