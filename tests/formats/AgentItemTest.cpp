/*
 * Checks the tree of items made from an agent document and the removal of items from it. Both
 * tests turn the tree into indented text, by asking for the items below a parent and going down
 * again into each one. Comparing such texts shows whether a removal changed anything that a user
 * can see.
 */
#include "formats/AgentItem.h"

#include "formats/AgentEdit.h"

#include <gtest/gtest.h>

namespace {

/// An agent with something of each kind, eggs, a file and a chunk that nobody knows.
AgentDocument MakeSample()
{
    AgentDocument document;
    document.blocks = {NewAgentBlock(AgentBlockKind::Dsag), NewAgentBlock(AgentBlockKind::Eggs)};
    AgentBlock& pet = document.blocks[0];
    pet.name = "Pet";
    // The second text is empty on purpose, to get the "(empty)" label in the tree.
    pet.descriptions = {{0, "Follows you."}, {1, ""}};
    pet.dependencies = {{"purr.wav", 1}};
    pet.installScripts = {"outs \"one\"", "outs \"two\""};
    pet.removeScript = "kill targ";
    pet.otherInts = {{"Age", 3}};
    pet.otherStrings = {{"Owner", "Ada"}};
    document.blocks[1].removeScript = "kill targ";
    document.files = {{"purr.wav", true, {1, 2}}};
    document.unknownChunks = {{{'W', 'A', 'R', 'P'}, "gate", false, {7, 7}}};
    return document;
}

/// A line for each item of the tree.
std::string MakeOutline(const AgentDocument& document, const AgentItem& parent = {}, const std::string& indent = "\n")
{
    std::string outline;
    // The default parent stands for the root. The indent begins with the line break, so each level
    // only has to add two spaces to it.
    for (const AgentItem& item : GetItemsBelow(document, parent))
        outline += indent + MakeItemLabel(document, item).utf8_string() + MakeOutline(document, item, indent + "  ");
    return outline;
}

} // namespace

TEST(AgentItem, ATreeShowsAllThatADocumentHas)
{
    EXPECT_EQ(MakeOutline(MakeSample()), R"(
DSAG: Pet
  Properties
  Descriptions
    English: Follows you.
    German: (empty)
  Dependencies
    purr.wav (Sounds)
  Scripts
    Pet - Script 1
    Pet - Script 2
  Remove Script
  Other Tags
    (int) Age = 3
    (str) Owner = 'Ada'
EGGS: New Eggs
  Properties
  Dependencies
  Remove Script
  Other Tags
Files
  FILE: purr.wav (2 bytes)
Other Chunks (preserved)
  WARP: gate (2 bytes))");
    // The group of files is there even in an empty document, while the group of other chunks needs
    // a chunk to appear.
    EXPECT_EQ(MakeOutline({}), "\nFiles");
}

TEST(AgentItem, WhatIsRemovedIsGoneAndNothingElse)
{
    const AgentDocument document = MakeSample();
    // Counts by moving the position up from 0 until no item is there. The item is passed by value,
    // so the caller's keeps its position.
    const auto count = [](const AgentDocument& counted, AgentItem item) {
        int number = 0;
        for (item.Position() = 0; HasItem(counted, item); ++item.Position())
            ++number;
        return number;
    };
    // Goes through the kinds as numbers, so a kind added outside this range of the enum would not
    // be tested.
    for (int kind = AgentItem::Agent; kind <= AgentItem::UnknownChunk; ++kind) {
        const AgentItem item{static_cast<AgentItem::Kind>(kind)};
        AgentDocument changed = document;
        RemoveItems(changed, {item});
        // The bool counts as a number: exactly one item less for a removable kind, and no change
        // for the others.
        EXPECT_EQ(count(document, item) - count(changed, item), IsRemovable(item.kind)) << kind;
        // The count covers one kind only; the outline also shows that a kind that isn't removable
        // leaves the whole tree as it was.
        EXPECT_EQ(MakeOutline(changed) != MakeOutline(document), IsRemovable(item.kind)) << kind;
    }
}
