/*
 * Checks the texts shown for the parts of an agent document: agents, descriptions, dependencies,
 * tags, files, chunks and scripts. Most labels are made from a single value, but a script label
 * needs the whole document, since it depends on the agent's name and the number of its scripts.
 */
#include "formats/AgentLabels.h"

#include <gtest/gtest.h>

TEST(AgentLabels, SayWhatAnItemHolds)
{
    AgentBlock agent;
    agent.kind = AgentBlockKind::Eggs;
    EXPECT_EQ(MakeAgentLabel(agent), "EGGS: (unnamed)");
    agent.kind = AgentBlockKind::Agnt;
    // The single byte 0xE9 must come out as one accented letter, so the name can't be read as
    // UTF-8.
    agent.name = "Caf\xE9"; // game text
    EXPECT_EQ(MakeAgentLabel(agent), L"AGNT: Caf\u00E9");

    // A description may have 40 characters. With 41 it is cut to 37 and three dots, which makes 40
    // again.
    const std::string longest(40, 'x');
    EXPECT_EQ(MakeDescriptionLabel({0, longest}), "English: " + longest);
    EXPECT_EQ(MakeDescriptionLabel({3, longest + "x"}), "French: " + longest.substr(3) + "...");
    EXPECT_EQ(MakeDescriptionLabel({9, ""}), "Unknown: (empty)");
    // A line break becomes one space, also when it is a pair of characters.
    EXPECT_EQ(MakeDescriptionLabel({0, "One\r\ntwo\nthree"}), "English: One two three");
    EXPECT_EQ(MakeDependencyLabel({"a.wav", 1}), "a.wav (Sounds)");
    EXPECT_EQ(MakeDependencyLabel({"a.wav", 9}), "a.wav (Invalid)");
    // The largest unsigned value would show as -1 if it were formatted as signed.
    EXPECT_EQ(MakeOtherTagIntLabel({"Age", 4294967295u}), "(int) Age = 4294967295");
    EXPECT_EQ(MakeOtherTagStrLabel({"Note", ""}), "(str) Note = ''");
    EXPECT_EQ(MakeFileLabel({"a.wav", true, {1, 2}}), "FILE: a.wav (2 bytes)");
    EXPECT_EQ(MakeUnknownChunkLabel({{'W', 'A', 'R', 'P'}, "gate", false, {1, 2, 3}}), "WARP: gate (3 bytes)");
}

TEST(AgentLabels, ScriptsAreNumberedWhenThereAreSeveral)
{
    AgentDocument document;
    document.blocks.resize(2);
    document.blocks[0].name = "Shop";
    document.blocks[0].installScripts = {"one"};
    document.blocks[1].installScripts = {"one", "two"};
    // A lone script gets no number. An agent without a name is called "Agent", and a block index
    // past the end leaves just "Script".
    EXPECT_EQ(MakeScriptDisplayLabel(document, {0, AgentScriptId::Install, 1}), "Shop - Install Script");
    EXPECT_EQ(MakeScriptDisplayLabel(document, {0, AgentScriptId::Remove, 0}), "Shop - Remove Script");
    EXPECT_EQ(MakeScriptDisplayLabel(document, {1, AgentScriptId::Install, 2}), "Agent - Script 2");
    EXPECT_EQ(MakeScriptDisplayLabel(document, {2, AgentScriptId::Install, 1}), "Script");
}
