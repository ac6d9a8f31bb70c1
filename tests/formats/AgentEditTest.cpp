#include "formats/AgentEdit.h"

#include "formats/AgentIO.h"

#include <gtest/gtest.h>

using Order = AgentBlockOrderEntry;

namespace {

AgentBlock Agent(const char* name, AgentBlockKind kind = AgentBlockKind::Agnt)
{
    AgentBlock block = NewAgentBlock(kind);
    block.name = name;
    return block;
}

/// The names of the chunks in the order in which the document is saved.
std::string SavedNames(const AgentDocument& document)
{
    std::vector<std::uint8_t> bytes;
    std::vector<PrayFormat::PrayChunk> chunks;
    wxString error;
    EXPECT_TRUE(AgentIO::SaveToBuffer(document, bytes, error) && PrayFormat::ReadBytes(bytes, chunks, error)) << error;
    std::string names;
    for (const PrayFormat::PrayChunk& chunk : chunks)
        names += (names.empty() ? "" : ", ") + chunk.name;
    return names;
}

} // namespace

TEST(AgentEdit, RemovedFilesTakeTheirDependenciesAlong)
{
    AgentDocument document;
    document.blocks = {Agent("a"), Agent("b")};
    document.blocks[0].dependencies = {{"x.wav", 1}, {"twin.wav", 1}, {"y.wav", 1}, {"z.wav", 1}};
    document.files = {{"x.wav", true, {}}, {"twin.wav", true, {}}, {"y.wav", true, {}}, {"twin.wav", true, {}}};
    document.order = {{Order::File, 3}, {Order::Agent, 0}, {Order::File, 0},
                      {Order::File, 1}, {Order::Agent, 1}, {Order::File, 2}};

    RemoveItems(
        document,
        {{AgentItem::File, 0, 0}, {AgentItem::File, 0, 1}, {AgentItem::File, 0, 9}, {AgentItem::Dependency, 0, 3}});

    ASSERT_EQ(document.blocks[0].dependencies.size(), 2u);
    EXPECT_EQ(document.blocks[0].dependencies[0].file, "twin.wav");
    EXPECT_EQ(document.blocks[0].dependencies[1].file, "y.wav");
    const std::vector<Order> order = {{Order::File, 1}, {Order::Agent, 0}, {Order::Agent, 1}, {Order::File, 0}};
    EXPECT_EQ(document.order, order);
    EXPECT_EQ(SavedNames(document), "twin.wav, a, b, y.wav");
}

TEST(AgentEdit, ScriptsAreFollowedThroughARemoval)
{
    using Item = AgentItem;
    AgentDocument document;
    document.blocks = {Agent("a"), Agent("b"), Agent("c")};
    document.blocks[1].installScripts = {"1", "2", "3", "4", "5"};
    document.blocks[2].removeScript = "gone";

    AgentItems items = {{Item::Agent, 0},
                        {Item::Description, 0, 0},
                        {Item::InstallScript, 1, 1},
                        {Item::InstallScript, 1, 3},
                        {Item::RemoveScript, 2}};
    Restrict(items, document);
    EXPECT_FALSE(items.contains({Item::Description, 0, 0}));

    EXPECT_EQ(AfterRemoval(items, {Item::InstallScript, 0, 0}), std::nullopt);
    EXPECT_EQ(AfterRemoval(items, {Item::InstallScript, 1, 3}), std::nullopt);
    EXPECT_EQ(AfterRemoval(items, {Item::RemoveScript, 2}), std::nullopt);
    EXPECT_EQ(AfterRemoval(items, {Item::RemoveScript, 1}), (Item{Item::RemoveScript, 0}));
    EXPECT_EQ(AfterRemoval(items, {Item::File, 0, 1}), (Item{Item::File, 0, 1}));

    std::vector<std::pair<std::string, Item>> open;
    for (int index : {0, 2, 4})
        open.emplace_back(std::to_string(index + 1), *AfterRemoval(items, {Item::InstallScript, 1, index}));
    RemoveItems(document, items);
    for (const auto& [text, item] : open)
        EXPECT_EQ(*document.GetScript(item.GetScript()), text);
    EXPECT_FALSE(document.blocks[1].removeScript);
}

TEST(AgentEdit, ACopyIsSavedRightBehindItsSource)
{
    AgentDocument document;
    document.blocks = {Agent("a"), Agent("b")};
    document.files = {{"f", true, {}}};
    document.order = {{Order::Agent, 0}, {Order::File, 0}, {Order::Agent, 1}};
    EXPECT_EQ(DuplicateAgentAsOtherType(document, 0), 1);
    EXPECT_EQ(SavedNames(document), "a, a (DS), f, b");
    EXPECT_EQ(document.blocks[1].kind, AgentBlockKind::Dsag);
    EXPECT_EQ(AfterInsertion(1, {1, AgentScriptId::Install, 2}), (AgentScriptId{2, AgentScriptId::Install, 2}));
    EXPECT_EQ(AfterInsertion(1, {0, AgentScriptId::Install, 2}), (AgentScriptId{0, AgentScriptId::Install, 2}));

    // A new document has no order yet.
    document.order.clear();
    document.blocks = {Agent("a"), Agent("b"), Agent("c")};
    EXPECT_EQ(DuplicateAgentAsOtherType(document, 1), 2);
    EXPECT_EQ(SavedNames(document), "a, b, b (DS), c, f");
}

TEST(AgentEdit, CopiesGetNamesOfTheirOwnThatFit)
{
    AgentDocument document;
    document.blocks = {Agent("", AgentBlockKind::Dsag), Agent("Eggs", AgentBlockKind::Eggs),
                       Agent(std::string(127, 'x').c_str())};
    EXPECT_EQ(DuplicateAgentAsOtherType(document, 1), std::nullopt);
    EXPECT_EQ(DuplicateAgentAsOtherType(document, 3), std::nullopt);
    EXPECT_EQ(DuplicateAgentAsOtherType(document, -1), std::nullopt);

    DuplicateAgentAsOtherType(document, 2);
    DuplicateAgentAsOtherType(document, 2);
    EXPECT_EQ(document.blocks[4].name, std::string(122, 'x') + " (DS)");
    EXPECT_EQ(document.blocks[3].name, std::string(120, 'x') + " (DS) 2");
    DuplicateAgentAsOtherType(document, 0);
    EXPECT_EQ(document.blocks[1].name, "Agent (C3)");
}
