/*
 * Checks how FindScriptBlocks divides a file into event scripts, each with the comments above it,
 * its header, body and closing. DescribeBlocks writes the division out as one string, which
 * ExpectBlocks compares with the one expected. The last test cuts single blocks out of many texts
 * and uses CodeOf to see that the remaining scripts still hold the same code.
 */
#include "caos/ScriptBlocks.h"

#include "SampleScripts.h"
#include "caos/ScriptSection.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

/// The event scripts as "[key|comments|header|body|closing]", with what lies between them.
std::string DescribeBlocks(std::string_view file)
{
    std::string result;
    std::size_t end = 0;
    for (const ScriptBlock& block : FindScriptBlocks(file)) {
        // Text outside the blocks is copied too, so a lost or doubled character shows up in the
        // comparison. This relies on blocks that are in file order and don't overlap.
        result += file.substr(end, block.start - end);
        result += '[' + ToString(block.key);
        for (const std::string_view part : {block.preamble, block.header, block.body, block.closing})
            result += '|' + std::string(part);
        result += ']';
        end = block.End();
    }
    return result += file.substr(end);
}

struct Case
{
    const char* file;
    const char* blocks;
};

void ExpectBlocks(std::initializer_list<Case> cases)
{
    for (const Case& c : cases)
        EXPECT_EQ(DescribeBlocks(c.file), c.blocks);
}

/// What a game would be sent of a file: each event script, and the code of all install and of all remove scripts.
std::vector<std::string> CodeOf(std::string_view file)
{
    // Install and remove code have the fixed places 0 and 1, and event scripts follow from 2 in
    // file order. The last test counts on this when it takes one out.
    std::vector<std::string> scripts = {"install", "remove"};
    for (const ScriptSection& section : ParseScriptSections(file)) {
        if (section.kind == ScriptSectionKind::Event)
            scripts.push_back(ToString(section.key));
        // The reference is taken after push_back, which may move the strings and would leave an
        // earlier one dangling.
        std::string& code = section.kind == ScriptSectionKind::Event     ? scripts.back()
                            : section.kind == ScriptSectionKind::Install ? scripts[0]
                                                                         : scripts[1];
        // One token to a line, so two words that have grown together differ from the two apart.
        for (const CAOSToken& token : TokenizeCode(section.text))
            code.append("\n").append(token.text);
    }
    return scripts;
}

/// Without a separator on either side, what stands around a cut may become one word.
bool LeavesAGap(std::string_view file, const ScriptBlock& block)
{
    // The characters just before and just behind the block. max and min keep both places inside
    // the file when the block touches its start or end, and those cases count as a gap below.
    const std::string around{file[std::max<std::size_t>(block.start, 1) - 1],
                             file[std::min(block.End(), file.size() - 1)]};
    return block.start == 0 || block.End() == file.size() || around.find_first_of(" \t\r\n,") != std::string::npos;
}

} // namespace

TEST(ScriptBlocks, KeepTheirLines)
{
    // Comments right above a script belong to it, even with a blank line between them. The header
    // runs to its fourth number, over comments and line ends, as in the last case. The closing
    // takes the rest of its line, but blank lines below it stay outside.
    ExpectBlocks({
        {"* file\r\n\r\ninst\r\n* one\r\n\r\n* two\r\nscrp 1 2 3 4\r\n\r\nstop\r\nendm\r\n\r\n",
         "* file\r\n\r\ninst\r\n[1 2 3 4|* one\r\n\r\n* two\r\n|scrp 1 2 3 4\r\n|\r\nstop\r\n|endm\r\n]\r\n"},
        // A comment with a blank line below it isn't the script's.
        {"* file\n\nscrp 1 2 3 4\nendm", "* file\n\n[1 2 3 4||scrp 1 2 3 4\n||endm]"},
        {"  SCRP 1 2 3 4 * timer\n  stop\n  EndM * done\n* next\n",
         "[1 2 3 4||  SCRP 1 2 3 4 * timer\n|  stop\n|  EndM * done\n]* next\n"},
        {"scrp 1 2\n* more\n3 4\nstop\nendm\n", "[1 2 3 4||scrp 1 2\n* more\n3 4\n|stop\n|endm\n]"},
    });
}

TEST(ScriptBlocks, EndWhereTheGameEndsThem)
{
    // Commas separate words as blanks do. An endm between two quotes is text and ends nothing, and
    // a scrp inside a string or behind dde: begins nothing. Besides the next scrp, an rscr also
    // ends a script that has no endm.
    ExpectBlocks({
        {"scrp 1 2 3 4 stop endm scrp 1 2 3 5 stop endm\ninst",
         "[1 2 3 4||scrp 1 2 3 4 |stop |endm ][1 2 3 5||scrp 1 2 3 5 |stop |endm]\ninst"},
        {"scrp,1,2,3,4,stop,endm,inst", "[1 2 3 4||scrp,1,2,3,4,|stop,|endm,]inst"},
        {"scrp 1 2 3 4\nouts \"a\nendm\nb\"\nendm\ninst", "[1 2 3 4||scrp 1 2 3 4\n|outs \"a\nendm\nb\"\n|endm\n]inst"},
        {"outs \"scrp 1 2 3 4\nendm\n\"\ndde: scrp 1 2 3 4", "outs \"scrp 1 2 3 4\nendm\n\"\ndde: scrp 1 2 3 4"},
        // Without its end, a script goes up to the next one.
        {"scrp 1 2 3 4\na\n* b\nscrp 1 2 3 5\nrscr\nc\nendm",
         "[1 2 3 4||scrp 1 2 3 4\n|a\n|][1 2 3 5|* b\n|scrp 1 2 3 5\n||]rscr\nc\nendm"},
        {"scrp 1 2 3 4 * b\nscrp 1 2 3 5 c", "[1 2 3 4||scrp 1 2 3 4 * b\n||][1 2 3 5||scrp 1 2 3 5 |c|]"},
    });
}

TEST(ScriptBlocks, LeaveTheirSurroundingsWhole)
{
    // In the third case the endm is left outside the block and the closing is empty. Where the
    // remove script already has its own endm, or where just a comment follows, the block takes its
    // endm with it.
    ExpectBlocks({
        // The line that it began on keeps its end, or the definition below would no longer begin one.
        {"inst scrp 1 2 3 4\nendm\n*#CLASS 1 2 3 - Toy", "inst [1 2 3 4||scrp 1 2 3 4\n||endm]\n*#CLASS 1 2 3 - Toy"},
        {"inst scrp 1 2 3 4\nrscr", "inst [1 2 3 4||scrp 1 2 3 4||]\nrscr"},
        // The remove script has no end of its own: without this one, what follows would belong to it.
        {"rscr\na\nscrp 1 2 3 4\nb\nendm\nc", "rscr\na\n[1 2 3 4||scrp 1 2 3 4\n|b\n|]endm\nc"},
        {"rscr\na\nendm\nscrp 1 2 3 4\nb\nendm\nc", "rscr\na\nendm\n[1 2 3 4||scrp 1 2 3 4\n|b\n|endm\n]c"},
        {"rscr\na\nscrp 1 2 3 4\nb\nendm\n* c", "rscr\na\n[1 2 3 4||scrp 1 2 3 4\n|b\n|endm\n]* c"},
    });
}

TEST(ScriptBlocks, StayApartWhereAQuoteIsMissing)
{
    // The cases with quotes hold three of them, so one has no partner. Pairing them from the start
    // would put endm and the next scrp inside a string, so the script has to end at the endm line,
    // or at the next scrp if there is none.
    ExpectBlocks({{"scrp 1 2 3 4\nouts \"a\nendm\nscrp 1 2 3 5\nouts \"b\"\nendm\n",
                   "[1 2 3 4||scrp 1 2 3 4\n|outs \"a\n|endm\n][1 2 3 5||scrp 1 2 3 5\n|outs \"b\"\n|endm\n]"},
                  {"scrp 1 2 3 4\nanim [1 2\nendm\nanim [3]", "[1 2 3 4||scrp 1 2 3 4\n|anim [1 2\n|endm\n]anim [3]"},
                  // The next quote seems to close it, and what follows looks like a comment.
                  {"scrp 1 2 3 4\nouts \"a\nendm\nscrp 1 2 3 5\nouts \"* b\"\nendm\n",
                   "[1 2 3 4||scrp 1 2 3 4\n|outs \"a\n|endm\n][1 2 3 5||scrp 1 2 3 5\n|outs \"* b\"\n|endm\n]"},
                  {"scrp 1 2 3 4\nouts \"a\nendm\nnew: simp 1 2 3 \"* b\" 1 0 0\n",
                   "[1 2 3 4||scrp 1 2 3 4\n|outs \"a\n|endm\n]new: simp 1 2 3 \"* b\" 1 0 0\n"},
                  {"scrp 1 2 3 4\r\nouts \"a\r\nendm\r\n  rscr\r\nouts \" * b\"\r\n",
                   "[1 2 3 4||scrp 1 2 3 4\r\n|outs \"a\r\n|endm\r\n]  rscr\r\nouts \" * b\"\r\n"},
                  {"scrp 1 2 3 4\nouts \"a\\\nscrp 1 2 3 5\nouts \"b\"\nendm\n",
                   "[1 2 3 4||scrp 1 2 3 4\n|outs \"a\\\n|][1 2 3 5||scrp 1 2 3 5\n|outs \"b\"\n|endm\n]"}});
}

TEST(ScriptBlocks, TheLastOfSeveralCounts)
{
    const auto blocks = FindScriptBlocks("scrp 1 2 3 4\na\nendm\nscrp 1 2 3 4\nb\nendm\nscrp 1 2 3 5");
    // Has to stop the test on failure, since the next line uses the result as a pointer.
    ASSERT_TRUE(FindScriptBlock(blocks, {1, 2, 3, 4}));
    EXPECT_EQ(FindScriptBlock(blocks, {1, 2, 3, 4})->body, "b\n");
    EXPECT_FALSE(FindScriptBlock(blocks, {1, 2, 3, 6}));
}

TEST(ScriptBlocks, AreCutOutWithoutHarmToTheOthers)
{
    // Puts the hard cases together: scripts that share a line, an endm inside a string, and an
    // event script in the middle of a remove script.
    std::vector<std::string> samples = {"inst scrp 1 2 3 4 stop endm scrp 1 2 3 5 * a\nstop\n* b\nendm\n* c\n\n* d\n"
                                        "scrp 1 2 3 6 outs \"endm\" rscr a scrp 1 2 3 7 b endm c\r\nendm"};
    for (const GameVersion game : kAllGames)
        std::ranges::copy(SampleScripts(game), std::back_inserter(samples));

    int cuts = 0;
    ReadMutations(samples, [&](std::string_view file) {
        const std::vector<ScriptBlock> blocks = FindScriptBlocks(file);
        std::size_t end = 0;
        for (const ScriptBlock& block : blocks) {
            // An ASSERT here leaves just the lambda, so the texts after a failed one are still
            // tried.
            ASSERT_GE(block.start, end);
            end = block.End();
        }
        ASSERT_LE(end, file.size());

        if (FindLineBreaks(file) != LineBreaks::Separate)
            return; // The game reads it otherwise.
        const std::vector<std::string> before = CodeOf(file);
        // Each block must match one event script of ParseScriptSections, so that block i is entry
        // i + 2 of the list.
        ASSERT_EQ(before.size(), blocks.size() + 2);
        for (std::size_t i = 0; i < blocks.size(); ++i) {
            if (!LeavesAGap(file, blocks[i]))
                continue;
            std::vector<std::string> expected = before;
            // Cutting out a block must remove this entry and leave all others as they were,
            // install and remove code included.
            expected.erase(expected.begin() + 2 + static_cast<std::ptrdiff_t>(i));
            std::string rest(file);
            rest.erase(blocks[i].start, blocks[i].End() - blocks[i].start);
            ASSERT_EQ(CodeOf(rest), expected) << file << "\n--- without " << ToString(blocks[i].key);
            ++cuts;
        }
    });
    // Texts and blocks can be skipped above, so this makes sure that enough cuts were really
    // compared.
    EXPECT_GT(cuts, 1000);
}
