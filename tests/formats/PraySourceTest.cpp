/*
 * Checks the text form of agents in three steps: printing and parsing a PraySource::Document, the
 * messages for faulty text, and applying parsed text to an AgentDocument. Parse stands in for the
 * parser wherever the text has to be good. ThreeAgents supplies a document whose blocks still hold
 * their source bytes, and Names shows which of them lost those bytes. That is how the later tests
 * tell an untouched block from a rebuilt one.
 */
#include "formats/PraySource.h"

#include "formats/AgentEdit.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

using PrayFormat::PrayTagBlock;

namespace {

PraySource::Document Parse(const std::string& text, bool* sawInline = nullptr)
{
    PraySource::Document document;
    wxString error;
    EXPECT_TRUE(PraySource::Parse(text, document, error, sawInline)) << error;
    return document;
}

} // namespace

TEST(PraySource, ANewAgentPrintsAsItsTags)
{
    AgentDocument document;
    // Number tags are printed before string tags, and the counts appear even when they are 0.
    document.blocks = {NewAgentBlock(AgentBlockKind::Agnt)};
    EXPECT_EQ(PraySource::Emit(DocToPraySource(document)), "\"en-GB\"\n"
                                                           "\n"
                                                           "group AGNT \"New Agent\"\n"
                                                           "\"Agent Type\" 0\n"
                                                           "\"Dependency Count\" 0\n"
                                                           "\"Script Count\" 0\n"
                                                           "\"Agent Animation String\" \"0\"\n"
                                                           "\"Agent Description\" \"\"\n"
                                                           "\n");
}

TEST(PraySource, EveryByteSurvivesPrintingAndParsing)
{
    std::string allBytes;
    // The counter is an int because a byte would wrap from 255 to 0 and the loop would not end.
    for (int byte = 0; byte < 256; ++byte)
        allBytes += static_cast<char>(byte);
    PraySource::Document document;
    document.language = allBytes;
    // Besides all byte values this covers the largest 32-bit number, an empty tag name, an empty
    // string and two tags of one name, whose order must be kept.
    document.groups = {{"AGNT", allBytes, {{{allBytes, 4294967295}, {"", 0}}, {{"a", allBytes}, {"a", ""}}}}};
    const PraySource::Document read = Parse(PraySource::Emit(document));
    EXPECT_EQ(read.language, allBytes);
    ASSERT_EQ(read.groups.size(), 1u);
    EXPECT_EQ(read.groups[0].name, allBytes);
    EXPECT_EQ(read.groups[0].tags.ints, document.groups[0].tags.ints);
    EXPECT_EQ(read.groups[0].tags.strings, document.groups[0].tags.strings);
}

TEST(PraySource, CommentsAndInlineChunksAreSkipped)
{
    bool sawInline = false;
    // Inside (- -) quoted text and # comments are still recognised, so the first two "-)" don't
    // close it and the one on the next line does. Numbers beyond 32 bits are no error: 4294967296
    // becomes 0, and the twenty nines become 4294967295, which agrees with a clamp to 2^64 - 1
    // followed by keeping the low 32 bits.
    const PraySource::Document document = Parse("* a comment \xE9\r\n"
                                                "(- group \"-)\" # not -) the end\n -)\n"
                                                "inline FILE \"a\" \"b\"\n"
                                                "group AGNT \"a#b\" # comment\n"
                                                "\"n\" 4294967296 \"s\" \"it\\'s\" \"big\" 99999999999999999999\n",
                                                &sawInline);
    EXPECT_TRUE(sawInline);
    // The text names no language, so this is the default.
    EXPECT_EQ(document.language, "en-GB");
    ASSERT_EQ(document.groups.size(), 1u);
    EXPECT_EQ(document.groups[0].name, "a#b");
    EXPECT_EQ(document.groups[0].tags.ints, (std::vector<PrayTagBlock::IntTag>{{"n", 0}, {"big", 4294967295}}));
    EXPECT_EQ(document.groups[0].tags.strings, (std::vector<PrayTagBlock::StringTag>{{"s", "it's"}}));

    // The flag is still true from the call before, so this also shows that the parser resets it.
    EXPECT_TRUE(Parse("# nothing", &sawInline).groups.empty());
    EXPECT_FALSE(sawInline);
}

TEST(PraySource, FaultsAreNamedWithTheirLine)
{
    const struct
    {
        const char* text;
        const char* error;
    } cases[] = {
        {"\n\"abc", "2: unterminated string"},
        {"\"abc\n\"", "1: unexpected end of line inside string"},
        {"\"a\\x\"", "1: unknown escape sequence in string"},
        {"\"a\\", "1: unknown escape sequence in string"},
        {"\xE9", "1: unexpected character"},
        {"(- a\n\n", "3: unterminated (- ... -) comment"},
        {"(- \xE9 -)", "1: unterminated (- ... -) comment"},
        {"12", "1: expected 'group' or 'inline'"},
        {"\"en-GB\" \"x\"", "1: expected 'group' or 'inline'"},
        {"(-x", "1: unexpected symbol '(-x'; expected 'group' or 'inline'"},
        {"inline FILE \"a\"", "1: unexpected end of file in 'inline' chunk"},
        {"inline FILE \"a\" \"b", "1: unterminated string"},
        {"group \"AGNT\"", "1: expected a 4-character chunk type after 'group'"},
        {"group AGN \"a\"", "1: chunk type 'AGN' must be exactly 4 characters"},
        {"group AGNT a", "1: expected a quoted chunk name"},
        {"group AGNT \"a\"\n\"t\" -1", "2: expected a number or string value for tag 't'"},
        {"group AGNT \"a\" \"t\"", "1: expected a number or string value for tag 't'"},
        {"group AGNT \"a\" \"t\" @ \"file\"",
         "1: '@ file' tag values are not supported in the in-editor PRAY source; use an inline value"},
    };
    for (const auto& [text, message] : cases) {
        PraySource::Document document;
        wxString error;
        EXPECT_FALSE(PraySource::Parse(text, document, error)) << text;
        EXPECT_EQ(error, wxString("PRAY source line ") + message) << text;
    }
}

TEST(PraySource, WhateverParsesPrintsToTheSame)
{
    const std::string sample = "\"en-GB\"\ninline FILE \"a\" \"b\" (- \"c\" -)\n"
                               "group AGNT \"Fish\" # comment\n\"Agent Type\" 0\n\"Script 1\" \"inst\\n\\\"\\0\"\n";
    ReadMutations({sample}, [](std::string_view input) {
        PraySource::Document document;
        wxString error;
        if (!PraySource::Parse(std::string(input), document, error)) {
            EXPECT_TRUE(error.StartsWith("PRAY source line ")) << error;
            return;
        }
        const std::string printed = PraySource::Emit(document);
        // The input itself can't be compared, as its comments and spacing aren't kept. Printing
        // has to settle after one round instead, and Parse fails the test if the printed text
        // isn't accepted.
        EXPECT_EQ(PraySource::Emit(Parse(printed)), printed);
    });
}

namespace {

/// Three agents as they come from a file, with a file between them.
AgentDocument ThreeAgents()
{
    AgentDocument document;
    for (const char* name : {"One", "Two", "Three"}) {
        AgentBlock& block = document.blocks.emplace_back(NewAgentBlock(AgentBlockKind::Dsag));
        block.name = name;
        // Differs from the value in a newly made block, so a block that kept its own setting can
        // be told from a new one.
        block.compressed = false;
        // The content doesn't matter here, only that it isn't empty.
        block.sourceData = {1, 2, 3};
    }
    document.files.emplace_back().name = "toy.c16";
    using Order = AgentBlockOrderEntry;
    // An entry holds a kind and an index into blocks or files, so the file stands between the
    // first and the second agent.
    document.order = {{Order::Agent, 0}, {Order::File, 0}, {Order::Agent, 1}, {Order::Agent, 2}};
    return document;
}

// A star marks a block without source bytes, one that was changed or newly made.
std::string Names(const AgentDocument& document)
{
    std::string names;
    for (const AgentBlock& block : document.blocks)
        names += block.name + (block.sourceData.empty() ? "* " : " ");
    return names;
}

} // namespace

TEST(PraySource, AppliedTextChangesOnlyWhatDiffers)
{
    AgentDocument document = ThreeAgents();
    PraySource::Document source = DocToPraySource(document);
    source.groups[1].tags.SetString("Web URL", "here");
    // The outer agents change places without being edited. They must be recognised in their new
    // positions and keep their source bytes; only the edited one loses them.
    std::swap(source.groups[0], source.groups[2]);
    wxString error;
    ASSERT_TRUE(ApplyPraySource(source, document, error)) << error;
    EXPECT_EQ(Names(document), "Three Two* One ");
    EXPECT_EQ(document.blocks[1].webUrl, "here");
    EXPECT_FALSE(document.blocks[1].compressed);
    // Entries refer to positions, so swapping agents leaves the order list equal and the file in
    // its slot.
    EXPECT_EQ(document.order, ThreeAgents().order);
    EXPECT_EQ(document.files.size(), 1u);

    source.groups.erase(source.groups.begin());
    ASSERT_TRUE(ApplyPraySource(source, document, error)) << error;
    // Two agents and the file are left.
    EXPECT_EQ(document.order.size(), 3u);
    // The groups are now Two, One, One, One. The first One takes over the existing block; the
    // copies find none left, become new blocks and have the compression of a new block.
    source.groups.push_back(source.groups[1]);
    source.groups.push_back(source.groups[1]);
    ASSERT_TRUE(ApplyPraySource(source, document, error)) << error;
    EXPECT_EQ(Names(document), "Two* One One* One* ");
    EXPECT_TRUE(document.blocks[3].compressed);
}

TEST(PraySource, TextThatIsNoAgentsChangesNothing)
{
    // The third text has a valid agent before a faulty one, whose script count promises a script
    // that isn't there. The valid one must not be applied either. A null message means that any
    // wording will do.
    const std::pair<const char*, const char*> cases[] = {
        {"", "At least one agent must remain in the document."},
        {"group FILE \"x\"", "Unknown agent chunk type 'FILE'."},
        {"group AGNT \"a\" \"Script Count\" 0 group AGNT \"b\" \"Script Count\" 1", nullptr},
    };
    for (const auto& [text, message] : cases) {
        AgentDocument document = ThreeAgents();
        wxString error;
        EXPECT_FALSE(ApplyPraySource(Parse(text), document, error)) << text;
        EXPECT_FALSE(error.empty());
        // Without an expected message the error is compared with itself, which holds for any text;
        // the line above has already made sure that there is one.
        EXPECT_EQ(error, message ? wxString(message) : error);
        // No stars, so the blocks kept their source bytes as well as their names and order.
        EXPECT_EQ(Names(document), "One Two Three ");
    }
}
