#include "formats/CobEdit.h"

#include <gtest/gtest.h>

using Kind = CobScriptKind;
using Order = std::vector<CobBlockOrderEntry>;
using Version = CobDocument::Version;

namespace {

CobDocument DocumentOf(Version version, int agentCount)
{
    CobDocument document;
    document.version = version;
    for (int i = 0; i < agentCount; ++i) {
        CobAgent agent;
        agent.name = std::string(1, static_cast<char>('a' + i));
        agent.installScripts = {"install"};
        agent.eventScripts = {"0", "1", "2"};
        document.agents.push_back(std::move(agent));
    }
    return document;
}

} // namespace

TEST(CobDocument, FindsScriptsByTheirIds)
{
    CobDocument document = DocumentOf(Version::C2, 2);
    document.agents[1].removeScript = "remove";
    EXPECT_EQ(document.GetScript({1, Kind::Event, 2}), &document.agents[1].eventScripts[2]);
    EXPECT_EQ(document.GetScript({1, Kind::Remove, -9}), &document.agents[1].removeScript);
    for (const CobScriptId& id :
         {CobScriptId{2, Kind::Remove, 0}, CobScriptId{-1, Kind::Remove, 0}, CobScriptId{0, Kind::Event, 3},
          CobScriptId{0, Kind::Install, -1}, CobScriptId{0, static_cast<Kind>(3), 0}})
        EXPECT_EQ(document.GetScript(id), nullptr);
}

TEST(CobEdit, RemovedItemsLeaveTheOrderTrue)
{
    CobDocument document = DocumentOf(Version::C2, 3);
    document.embeddedFiles.resize(3);
    document.embeddedFiles[2].name = "last";
    document.blockOrder = {{CobBlockKind::Agent, 2}, {CobBlockKind::EmbeddedFile, 1}, {CobBlockKind::Author, 0},
                           {CobBlockKind::Agent, 1}, {CobBlockKind::EmbeddedFile, 2}, {CobBlockKind::UnknownBlock, 2}};
    EXPECT_TRUE(RemoveAgent(document, 1));
    EXPECT_TRUE(RemoveEmbeddedFile(document, 1));
    EXPECT_FALSE(RemoveEmbeddedFile(document, 2));
    EXPECT_EQ(document.agents[1].name, "c");
    EXPECT_EQ(document.embeddedFiles[1].name, "last");
    EXPECT_EQ(document.blockOrder, (Order{{CobBlockKind::Agent, 1},
                                          {CobBlockKind::Author, 0},
                                          {CobBlockKind::EmbeddedFile, 1},
                                          {CobBlockKind::UnknownBlock, 2}}));
}

TEST(CobEdit, ScriptsAreFollowedThroughARemoval)
{
    CobDocument document = DocumentOf(Version::C2, 2);
    const CobScriptId removed{0, Kind::Event, 1};
    ASSERT_TRUE(RemoveScript(document, removed));
    EXPECT_EQ(document.agents[0].eventScripts, (std::vector<std::string>{"0", "2"}));
    EXPECT_EQ(AfterScriptRemoval({0, Kind::Event, 2}, removed), (CobScriptId{0, Kind::Event, 1}));
    EXPECT_EQ(AfterScriptRemoval({0, Kind::Event, 0}, removed), (CobScriptId{0, Kind::Event, 0}));
    EXPECT_EQ(AfterScriptRemoval({1, Kind::Event, 2}, removed), (CobScriptId{1, Kind::Event, 2}));
    EXPECT_EQ(AfterScriptRemoval({0, Kind::Install, 2}, removed), (CobScriptId{0, Kind::Install, 2}));
    EXPECT_EQ(AfterScriptRemoval(removed, removed), std::nullopt);

    EXPECT_EQ(AfterAgentRemoval({1, Kind::Event, 2}, 0), (CobScriptId{0, Kind::Event, 2}));
    EXPECT_EQ(AfterAgentRemoval({0, Kind::Event, 2}, 0), std::nullopt);
}

TEST(CobEdit, StaysWithinWhatAVersionCanHold)
{
    CobDocument ball = DocumentOf(Version::C1, 1);
    EXPECT_EQ(AddAgent(ball), std::nullopt);
    EXPECT_EQ(AddRequiredFile(ball, 0, "toys.s16"), std::nullopt);
    EXPECT_EQ(AddEmbeddedFile(ball, "toys.s16", {}), std::nullopt);
    EXPECT_FALSE(RemoveAgent(ball, 0));
    EXPECT_EQ(AddScript(ball, 0, Kind::Install), 1);
    EXPECT_TRUE(RemoveScript(ball, {0, Kind::Install, 0}));

    CobDocument toy = DocumentOf(Version::C2, 1);
    EXPECT_FALSE(RemoveAgent(toy, 0));
    EXPECT_EQ(AddAgent(toy), 1);
    EXPECT_EQ(AddScript(toy, 1, Kind::Event), 0);
    EXPECT_EQ(AddScript(toy, 2, Kind::Event), std::nullopt);
    EXPECT_EQ(AddScript(toy, 0, Kind::Install), std::nullopt);
    EXPECT_FALSE(RemoveScript(toy, {0, Kind::Install, 0}));
    EXPECT_FALSE(RemoveScript(toy, {0, Kind::Remove, 0}));
    EXPECT_TRUE(RemoveAgent(toy, 0));
}

TEST(CobEdit, AnEmbeddedFileIsRequiredWhereScriptsMentionIt)
{
    CobDocument document = DocumentOf(Version::C2, 4);
    document.agents[0].eventScripts[1] = "sndf gat2";
    document.agents[1].removeScript = "sndf GAT2";
    document.agents[2].installScripts[0] = "sndf gat2";
    ASSERT_EQ(AddRequiredFile(document, 2, "GAT2.WAV"), 0);

    EXPECT_EQ(AddEmbeddedFile(document, "gat2.wav", {1, 2}), 0);
    EXPECT_EQ(document.embeddedFiles[0].type, 1);
    ASSERT_EQ(document.agents[0].requiredFiles.size(), 1u);
    EXPECT_EQ(document.agents[0].requiredFiles[0].type, 1);
    EXPECT_EQ(document.agents[0].requiredFiles[0].name, "gat2.wav");
    EXPECT_TRUE(document.agents[1].requiredFiles.empty());
    EXPECT_EQ(document.agents[2].requiredFiles.size(), 1u);
    EXPECT_TRUE(RemoveRequiredFile(document, 0, 0));
    EXPECT_FALSE(RemoveRequiredFile(document, 0, 0));
}
