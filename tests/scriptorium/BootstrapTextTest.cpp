#include "scriptorium/BootstrapText.h"

#include "caos/SampleScripts.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>

namespace {

constexpr ScriptKey kKey = {1, 2, 3, 4};

struct Change
{
    const char* name;
    const char* file;
    const char* script;
    const char* result; ///< null: refused
};

std::string Show(const std::optional<std::string>& result)
{
    return result.value_or("(refused)");
}

void ExpectReplaced(std::initializer_list<Change> changes)
{
    for (const Change& c : changes)
        EXPECT_EQ(Show(ReplaceScript(c.file, kKey, c.script)), c.result ? c.result : "(refused)") << c.name;
}

} // namespace

TEST(ScriptsInText, AreShownAsWritten)
{
    struct Case
    {
        const char* file;
        const char* script;
    };
    const Case cases[] = {
        {"inst\r\n* a\r\n\r\n  * b\r\n  SCRP 1 2  3 4 * c\r\n\r\n\tstop\r\nEndM * d\r\n\r\nrscr",
         "* a\n\n  * b\n  SCRP 1 2  3 4 * c\n\n\tstop\nEndM * d\n"},
        {"scrp 1 2 3 4\rstop\rendm\r", "scrp 1 2 3 4\nstop\nendm\n"},
        {"scrp 1 2 3 4 stop endm scrp 1 2 3 5 stop endm", "scrp 1 2 3 4 stop endm\n"},
        {"scrp 1 2 3 4\nstop\n\n\n* next\nscrp 1 2 3 5", "scrp 1 2 3 4\nstop\nendm\n"},
        {"scrp 1 2 3 4\na\nendm\nscrp 1 2 3 4\nb\nendm", "scrp 1 2 3 4\nb\nendm\n"},
    };
    for (const Case& c : cases) {
        const auto blocks = FindScriptBlocks(c.file);
        const ScriptBlock* block = FindScriptBlock(blocks, kKey);
        ASSERT_TRUE(block) << c.file;
        EXPECT_EQ(ReadScript(*block), c.script);
    }
}

TEST(ScriptsInText, AreReplacedAlone)
{
    ExpectReplaced({
        {"the file's line ends", "inst\r\n\r\n* a\r\nscrp 1 2 3 4\r\nstop\r\nendm\r\n\r\nrscr \r\n",
         "* a\nscrp 1 2 3 4\nslow\nstop\nendm\n",
         "inst\r\n\r\n* a\r\nscrp 1 2 3 4\r\nslow\r\nstop\r\nendm\r\n\r\nrscr \r\n"},
        {"lines that nobody changed", "scrp 1 2 3 4\r\na\nb\r\nc\nendm", "scrp 1 2 3 4\na\nx\nc\nendm\n",
         "scrp 1 2 3 4\r\na\nx\r\nc\nendm"},
        {"the script's own line ends", "inst\r\nscrp 1 2 3 4\nendm\n", "scrp 1 2 3 4\na\nendm\n",
         "inst\r\nscrp 1 2 3 4\na\nendm\n"},
        {"the last of two equal ones", "scrp 1 2 3 4\na\nendm\nscrp 1 2 3 4\nb\nendm\n", "scrp 1 2 3 4\nc\nendm",
         "scrp 1 2 3 4\na\nendm\nscrp 1 2 3 4\nc\nendm\n"},
        {"its numbers stay", "SCRP 1 2 3 4 * a\nb\nendm\n", "scrp 9 9 9 9\nc\nendm\n", "SCRP 1 2 3 4 * a\nc\nendm\n"},
        {"code beside the header", "scrp 1 2 3 4\na\nendm\n", "scrp 1 2 3 4 b\nendm\n", "scrp 1 2 3 4 b\nendm\n"},
        {"a comment beside the header", "scrp 1 2 3 4\na\nendm\n", "scrp 1 2 3 4 * b\na\nendm\n",
         "scrp 1 2 3 4 * b\na\nendm\n"},
        {"no end yet", "scrp 1 2 3 4\na\n\n* b\nscrp 1 2 3 5", "scrp 1 2 3 4\nc\n",
         "scrp 1 2 3 4\nc\nendm\n\n* b\nscrp 1 2 3 5"},
        {"an end that belongs to two", "rscr\na\nscrp 1 2 3 4\nb\nendm\nc", "scrp 1 2 3 4\nd\nendm\n",
         "rscr\na\nscrp 1 2 3 4\nd\nendm\nc"},
        {"several on one line", "inst scrp 1 2 3 4 a endm scrp 1 2 3 5 b endm", "scrp 1 2 3 4 c endm\n",
         "inst scrp 1 2 3 4 c endm scrp 1 2 3 5 b endm"},
        {"the ends of its comments", "* a, \n\n* b ,\nscrp 1 2 3 4 * c, \nd\nendm * e ,\n\n",
         "* a, \n\n* b ,\nscrp 1 2 3 4 * c, \nf\nendm * e , g, \n",
         "* a, \n\n* b ,\nscrp 1 2 3 4 * c, \nf\nendm * e , g, \n\n"},
        {"a comment of another", "* a\n\nscrp 1 2 3 4\nendm\n", "\n  * b\n\n\nscrp 1 2 3 4\nendm\n\n\n",
         "* a\n\n  * b\nscrp 1 2 3 4\nendm\n"},
        {"comments below its end", "scrp 1 2 3 4\na\nendm\nscrp 1 2 3 5", "scrp 1 2 3 4\na\nendm * b\n\n  * c\n\n* d",
         "scrp 1 2 3 4\na\n  * c\n\n* d\nendm * b\nscrp 1 2 3 5"},
        {"comments below an end on the same line", "scrp 1 2 3 4 a endm scrp 1 2 3 5", "scrp 1 2 3 4 b endm\n* c\n",
         "scrp 1 2 3 4 b \n* c\nendm scrp 1 2 3 5"},
        {"an open quote", "scrp 1 2 3 4\na\nendm\nscrp 1 2 3 5\nouts \"b\"\nendm\n", "scrp 1 2 3 4\nouts \"a\nendm\n",
         "scrp 1 2 3 4\nouts \"a\nendm\nscrp 1 2 3 5\nouts \"b\"\nendm\n"},
        {"an open quote closed", "scrp 1 2 3 4\nouts \"a\nendm\nscrp 1 2 3 5\nouts \"b\nc\"\nendm\n",
         "scrp 1 2 3 4\nouts \"a\"\nendm\n", "scrp 1 2 3 4\nouts \"a\"\nendm\nscrp 1 2 3 5\nouts \"b\nc\"\nendm\n"},
    });
}

TEST(ScriptsInText, RefuseWhatWouldHarmOthers)
{
    const char* const file = "scrp 1 2 3 4 a endm scrp 1 2 3 5\nb\nendm\n";
    ExpectReplaced({
        {"a comment that takes the rest of the line", file, "scrp 1 2 3 4\na\nendm * b\n", nullptr},
        {"two scripts", file, "scrp 1 2 3 4\na\nendm\nscrp 1 2 3 5\na\nendm\n", nullptr},
        {"code behind it", file, "scrp 1 2 3 4\na\nendm\ninst\n", nullptr},
        {"code above it", file, "inst\nscrp 1 2 3 4\na\nendm\n", nullptr},
        {"no script", file, "* scrp 1 2 3 4\n", nullptr},
        {"a script that isn't there", "scrp 1 2 3\nendm", "scrp 1 2 3 4\na\nendm\n", nullptr},
    });
}

TEST(ScriptsInText, AreRemovedWithTheirCommentsAndABlankLine)
{
    struct Case
    {
        const char* file;
        const char* rest;
    };
    const Case cases[] = {
        {"a\r\n\r\n* b\r\n* c\r\nscrp 1 2 3 4\r\nendm\r\n\r\nscrp 1 2 3 5", "a\r\n\r\nscrp 1 2 3 5"},
        {"* a\n \t\nscrp 1 2 3 4\nendm\n\nscrp 1 2 3 5", "* a\n\nscrp 1 2 3 5"},
        // Without the blank line, the comment would go with the next script some day.
        {"* a\n\nscrp 1 2 3 4\nendm\nscrp 1 2 3 5", "* a\n\nscrp 1 2 3 5"},
        {"\nscrp 1 2 3 4\nendm", ""},
        {"a scrp 1 2 3 4 endm b", "a b"},
        {"scrp 1 2 3 4\na\nendm\n\nscrp 1 2 3 4\nb\nendm\n", "scrp 1 2 3 4\na\nendm\n"},
        {"scrp 1 2 3 5\nendm", "(refused)"},
        {"scrp 1 2 3 4\nouts \"a\nendm\nscrp 1 2 3 5\nouts \" * b\"\nendm\n", "scrp 1 2 3 5\nouts \" * b\"\nendm\n"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Show(RemoveScript(c.file, kKey)), c.rest) << c.file;
}

TEST(ScriptsInText, AreAddedAtTheEnd)
{
    const Change cases[] = {
        {"an empty file", "", "\n* a\n\nSCRP  1 2 3 4\nstop\n", "* a\nscrp 1 2 3 4\nstop\nendm\n"},
        {"its line ends", "inst\r\n", "scrp 1 2 3 4\nendm\n", "inst\r\n\r\nscrp 1 2 3 4\r\nendm\r\n"},
        {"no last line end", "inst", "scrp 1 2 3 4 * a\nb\nendm\n", "inst\n\nscrp 1 2 3 4 * a\nb\nendm\n"},
        {"an unfinished script above", "rscr\na", "scrp 1 2 3 4 b\nendm", "rscr\na\n\nscrp 1 2 3 4\nb\nendm\n"},
        {"several scripts", "", "scrp 1 2 3 4\nendm\nrscr\na\n", nullptr},
        {"none", "", "inst", nullptr},
    };
    for (const Change& c : cases)
        EXPECT_EQ(Show(AddScript(c.file, c.script)), c.result ? c.result : "(refused)") << c.name;
}

TEST(ScriptsInText, AnyFileKeepsItsOtherBytes)
{
    std::vector<std::string> samples = {"inst scrp 1 2 3 4 stop endm scrp 1 2 3 5 * a\nstop\n* b\nendm\n* c\n\n* d\n"
                                        "scrp 1 2 3 6 outs \"endm\" rscr a scrp 1 2 3 7 b endm c\r\nendm"};
    for (const GameVersion game : kAllGames)
        std::ranges::copy(SampleScripts(game), std::back_inserter(samples));

    int changes = 0;
    int scripts = 0;
    const auto change = [&](std::string_view file) {
        const std::vector<ScriptBlock> blocks = FindScriptBlocks(file);
        for (const ScriptBlock& block : blocks) {
            if (FindScriptBlock(blocks, block.key) != &block)
                continue;
            ++scripts;
            const std::string script = ReadScript(block);
            const auto same = ReplaceScript(file, block.key, script);
            if (same && !block.closing.empty()) {
                ASSERT_EQ(*same, file) << script;
            }
            const auto changed = ReplaceScript(file, block.key, "* new\n" + script);
            if (!changed)
                continue;
            ++changes;
            ASSERT_TRUE(changed->starts_with(file.substr(0, block.start)));
            ASSERT_TRUE(changed->ends_with(file.substr(block.End())));
            const auto newBlocks = FindScriptBlocks(*changed);
            ASSERT_EQ(newBlocks.size(), blocks.size());
            // An "endm" that was missing doesn't always end a string that is open.
            if (!block.closing.empty()) {
                ASSERT_TRUE(ReadScript(*FindScriptBlock(newBlocks, block.key)).ends_with("* new\n" + script)) << file;
            }
        }
    };
    ReadMutations(samples, change, 300);
    EXPECT_GT(changes, 300);
    EXPECT_GT(changes, scripts * 8 / 10) << "Hardly any change is refused";
}
