/*
 * Checks when an agent document has to be saved as a CE agent, and how its file name is changed
 * for that. The helpers make documents with one block and a single file or dependency, so each
 * expectation depends on that one thing.
 */
#include "formats/CeAgent.h"

#include "caos/CAOSSyntax.h"

#include <gtest/gtest.h>

namespace {

bool Requires(const AgentDocument& document)
{
    return RequiresCEAgent(document, CAOSSyntax(), GameVersion::Creatures3);
}

AgentDocument WithFile(const char* name, std::vector<std::uint8_t> data)
{
    AgentDocument document;
    document.blocks.resize(1);
    document.files = {{name, true, std::move(data)}};
    return document;
}

AgentDocument WithDependency(const char* name, std::uint32_t category)
{
    AgentDocument document;
    document.blocks.resize(1);
    document.blocks[0].dependencies = {{name, category}};
    return document;
}

} // namespace

TEST(CeAgent, FilesTellWhetherItIsNeeded)
{
    // The extension is enough here, in capitals and without any data.
    EXPECT_TRUE(Requires(WithFile("x.S32", {})));
    // For a BLK file the first four bytes decide: 4 needs a CE agent, 1 doesn't, and three bytes
    // are too few to tell. The same bytes in a WAV file mean nothing.
    EXPECT_TRUE(Requires(WithFile("BG.BLK", {4, 0, 0, 0})));
    EXPECT_FALSE(Requires(WithFile("BG.BLK", {1, 0, 0, 0})));
    EXPECT_FALSE(Requires(WithFile("BG.BLK", {4, 0, 0})));
    EXPECT_FALSE(Requires(WithFile("x.wav", {4, 0, 0, 0})));
    // Category 12 is enough without an extension, and the extension is enough with category 2.
    EXPECT_TRUE(Requires(WithDependency("glow", 12)));
    EXPECT_TRUE(Requires(WithDependency("glow.CESHAD", 2)));
    EXPECT_FALSE(Requires(WithDependency("glow.c16", 2)));
}

TEST(CeAgent, SeaMonkeysHaveNone)
{
    AgentDocument document = WithFile("x.s32", {});
    // The file would need a CE agent in another kind of block; the kind overrules it.
    document.blocks[0].kind = AgentBlockKind::Live;
    EXPECT_FALSE(Requires(document));
}

TEST(CeAgent, HasAnExtensionOfItsOwn)
{
    // The dot in the folder name isn't the start of an extension, and an extension that already
    // fits keeps its capitals.
    EXPECT_EQ(ForceCEAgentExtension("/my.pets/cat.agent"), "/my.pets/cat.ceagent");
    EXPECT_EQ(ForceCEAgentExtension("/my.pets/cat"), "/my.pets/cat.ceagent");
    EXPECT_EQ(ForceCEAgentExtension("/cat.CEAGENT"), "/cat.CEAGENT");
}
