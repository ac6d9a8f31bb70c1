/*
 * Checks where lines go after a line break, after an edit and when tabs and blanks are exchanged.
 * IndentNewLine and IndentEditedLine take a script and the start of a line, and return a start and
 * a column for the lines to move. Indent carries these out on a copy, so that a case can show the
 * text before and after.
 */
#include "editor/Indentation.h"

#include "caos/SampleScripts.h"
#include "caos/ScriptFormatter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <ranges>

using testing::ElementsAre;

namespace {

using Indenting = decltype(&IndentNewLine);

/// The script after the line that holds "|" was indented.
std::string Indent(std::string script, Indenting indenting, const IndentRules& rules = {})
{
    const std::size_t mark = script.find('|');
    script.erase(mark, 1);
    // In "inst\n|" the mark is 5 and the break at 4, so the line starts at 5. In the first line
    // rfind finds nothing, and npos + 1 wraps to 0. A mark of 0 is handled apart because mark - 1
    // would wrap.
    const std::size_t lineStart = mark == 0 ? 0 : script.rfind('\n', mark - 1) + 1;
    // Works from the last line to the first, as a change of length would shift the starts of the
    // lines below it. This needs the places in ascending order.
    for (const LineIndent& place : std::views::reverse(indenting(script, lineStart, Creatures3Syntax(), rules))) {
        // A line of blanks at the end of the script has no other character behind it, so npos is
        // cut to the size.
        const std::size_t text = std::min(script.find_first_not_of(" \t", place.lineStart), script.size());
        script.replace(place.lineStart, text - place.lineStart, static_cast<std::size_t>(place.column), ' ');
    }
    return script;
}

struct IndentCase
{
    std::string_view before;
    std::string_view after;
};

TEST(Indentation, PlacesNewLines)
{
    // The bar is at the start of the new line, but the line above may move too: an endi at column
    // 4 goes to 0 below its doif, and the new line follows it.
    const IndentCase cases[] = {
        {"inst\n|", "inst\n"},
        {"  inst\n|", "  inst\n  "},
        {"doif va00 eq 1\n|", "doif va00 eq 1\n    "},
        {"doif va00 eq 1 inst endi\n|", "doif va00 eq 1 inst endi\n"},
        {"doif va00 eq 1\n    inst\n    endi\n|", "doif va00 eq 1\n    inst\nendi\n"},
        {"doif va00 eq 1\n    inst\n    else\n|", "doif va00 eq 1\n    inst\nelse\n    "},
        // Below an inner block that is empty, or a comment, the end is in its place already.
        {"doif 1 eq 1\n    doif 2 eq 2\n    endi\n|", "doif 1 eq 1\n    doif 2 eq 2\n    endi\n    "},
        {"doif 1 eq 1\n    reps 2\n* note\n    repe\n|", "doif 1 eq 1\n    reps 2\n* note\n    repe\n    "},
        // A line was cut in two.
        {"doif va00 eq 1\n|endi", "doif va00 eq 1\nendi"},
        {"    doif va00 eq 1\n|endi", "    doif va00 eq 1\n    endi"},
        // What was written in front of a block's end stood where that belongs.
        {"scrp 1 2 3 4\ninst\n|endm", "scrp 1 2 3 4\n    inst\nendm"},
        {"scrp 1 2 3 4\n    inst\nstop\n|endm", "scrp 1 2 3 4\n    inst\n    stop\nendm"},
        {"doif va00 eq 1\ninst\n|else", "doif va00 eq 1\n    inst\nelse"},
        {"scrp 1 2 3 4\n    doif 1 eq 1\n        inst\nelse\n|endm",
         "scrp 1 2 3 4\n    doif 1 eq 1\n        inst\n    else\nendm"},
        {"scrp 1 2 3 4\n* note\n|endm", "scrp 1 2 3 4\n* note\nendm"},
        {"scrp 1 2 3 4\n\n|endm", "scrp 1 2 3 4\n\nendm"},
        {"scrp 1 2 3 4\n  inst\n|endm", "scrp 1 2 3 4\n  inst\nendm"},
        {"reps 2\nouts [a\nb]\n|repe", "reps 2\nouts [a\nb]\nrepe"},
        {"* doif\n|", "* doif\n"},
        {"outs \"next\"\n|", "outs \"next\"\n"},
        {"    outs \"a\n|", "    outs \"a\n"},
        {"    outs \"a\nb\"\n|", "    outs \"a\nb\"\n"},
    };
    for (const IndentCase& c : cases)
        EXPECT_EQ(Indent(std::string(c.before), &IndentNewLine), c.after) << c.before;
}

TEST(Indentation, PlacesEditedLines)
{
    // The bar may be anywhere in the edited line. An endi lays out its whole block: with doif at
    // column 2, reps goes to 6, the inst inside it stays at 10, and else and endi go to 2. An else
    // moves just itself.
    const IndentCase cases[] = {
        {"    |inst", "inst"},
        {"doif 1 eq 1\ninst|", "doif 1 eq 1\n    inst"},
        {"doif 1 eq 1\ninst\n        else|", "doif 1 eq 1\ninst\nelse"},
        {"  doif 1 eq 1\nreps 2\n          inst\nrepe\n\n* note\n    else\ninst\n      endi|",
         "  doif 1 eq 1\n      reps 2\n          inst\n      repe\n\n* note\n  else\n      inst\n  endi"},
        {"doif 1 eq 1\n    doif 2 eq 2 inst endi\n    endi|", "doif 1 eq 1\n    doif 2 eq 2 inst endi\nendi"},
        // Without its opener, the end of a block goes one level out.
        {"    inst\n    endi|", "    inst\nendi"},
        // Comments stay where they are, and don't count.
        {"doif 1 eq 1\n* note\n    inst|", "doif 1 eq 1\n* note\n    inst"},
        {"    inst\n|* note", "    inst\n* note"},
        // Labels may have the names of block words.
        {"doif va00 eq 1\n    gsub next\n|inst", "doif va00 eq 1\n    gsub next\n    inst"},
        // What is in a string never changes.
        {"doif 1 eq 1\nouts \"a\nb\"\n  endi|", "doif 1 eq 1\n    outs \"a\nb\"\nendi"},
        {"outs \"a\n  b|\"", "outs \"a\n  b\""},
    };
    for (const IndentCase& c : cases)
        EXPECT_EQ(Indent(std::string(c.before), &IndentEditedLine), c.after) << c.before;
    // With a width of 2 and comments included, the note goes to column 2 instead of staying at 0.
    EXPECT_EQ(Indent("doif 1 eq 1\n|* note", &IndentEditedLine, {.width = 2, .indentComments = true}),
              "doif 1 eq 1\n  * note");
}

TEST(Indentation, AgreesWithTheReformatter)
{
    for (const std::string& sample : SampleScripts(GameVersion::Creatures3)) {
        // The rules used below leave comments where they are, so the reformatter has to do so too,
        // or the two would disagree.
        const std::string script = ScriptFormatter::Reformat(sample, Creatures3Syntax(), {.indentComments = false});
        for (std::size_t start = 0; start < script.size(); start = script.find('\n', start) + 1) {
            const auto places = IndentEditedLine(script, start, Creatures3Syntax(), {});
            EXPECT_TRUE(places.empty()) << script.substr(start, script.find('\n', start) - start);
            // Behind the last line find returns npos, and npos + 1 is 0, which would start over at
            // the first line without end.
            if (script.find('\n', start) == std::string::npos)
                break;
        }
    }
}

TEST(Indentation, NeedsNoCommandTable)
{
    const std::string_view script = "doif va00 eq 1\ninst\n    endi\n";
    // The first line takes 15 bytes with its break and the second 5, so endi starts at 20 and
    // belongs at column 0. The new line is at 0 already and isn't listed.
    EXPECT_THAT(IndentNewLine(script, script.size(), CAOSSyntax(), {}), ElementsAre(LineIndent{20, 0}));
    EXPECT_THAT(IndentEditedLine(script, 15, CAOSSyntax(), {}), ElementsAre(LineIndent{15, 4}));
}

TEST(Indentation, WritesTheSameColumnsInTabsOrBlanks)
{
    const std::string_view script = "inst\n\t  inst\n      inst\n   \n\touts \"a\n\tb\"";
    // A tab and two blanks reach column 6, just as six blanks do. The line of blanks stays as it
    // is, and so does the tab before b, which is part of a string.
    EXPECT_EQ(ConvertIndentation(script, 4, true), "inst\n\t  inst\n\t  inst\n   \n\touts \"a\n\tb\"");
    EXPECT_EQ(ConvertIndentation(script, 4, false), "inst\n      inst\n      inst\n   \n    outs \"a\n\tb\"");
    // The quote in the comment opens no string, so the line below it is converted. Two lines begin
    // inside a string and keep their tabs, and the last one begins after its end.
    EXPECT_EQ(ConvertIndentation("\touts \"a\"\n\t* \"\n\touts [1\n\t2] outs \"\n\t\"\n\tinst", 4, false),
              "    outs \"a\"\n    * \"\n    outs [1\n\t2] outs \"\n\t\"\n    inst");
}

} // namespace
