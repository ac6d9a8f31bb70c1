#include "formats/AgentIO.h"

#include "core/FileUtil.h"
#include "formats/AgentEdit.h"
#include "formats/AgentImport.h"
#include "formats/AgentTables.h"
#include "formats/ContainerFile.h"
#include "support/Mutations.h"
#include "support/PrivateHome.h"

#include <gtest/gtest.h>

using PrayFormat::PrayChunk;
using PrayFormat::PrayTagBlock;
using Bytes = std::vector<std::uint8_t>;
using Order = AgentBlockOrderEntry;

namespace {

PrayChunk AgentChunk(const char (&type)[5], const PrayTagBlock& tags, bool compressed = false)
{
    PrayChunk chunk{{type[0], type[1], type[2], type[3]}, "Fish", PrayFormat::SerializeTagBlock(tags), compressed};
    return chunk;
}

Bytes FileOf(const std::vector<PrayChunk>& chunks)
{
    Bytes bytes;
    wxString error;
    EXPECT_TRUE(PrayFormat::WriteBytes(chunks, bytes, error)) << error;
    return bytes;
}

AgentDocument Load(const Bytes& file)
{
    AgentDocument document;
    wxString error;
    EXPECT_TRUE(AgentIO::LoadFromBuffer(file, document, error)) << error;
    return document;
}

Bytes Save(const AgentDocument& document)
{
    Bytes bytes;
    wxString error;
    EXPECT_TRUE(AgentIO::SaveToBuffer(document, bytes, error)) << error;
    return bytes;
}

wxString LoadError(const PrayTagBlock& tags)
{
    AgentDocument document;
    wxString error;
    EXPECT_FALSE(AgentIO::LoadFromBuffer(FileOf({AgentChunk("AGNT", tags)}), document, error));
    return error;
}

/// Every tag that the program knows, in an order that it wouldn't write, with some that it doesn't know.
const PrayTagBlock kFishTags = {
    {{"Dependency Count", 1},
     {"Dependency Category 1", 2},
     {"Script Count", 2},
     {"Web Label", 9},
     {"Agent Type", 3},
     {"Agent Bioenergy Value", 0},
     {"Web Icon Base", 4}},
    {{"Script 2", "two"},
     {"Script 1", "one"},
     {"Script 3", "beyond the count"},
     {"Egg Glyph File", "of eggs only"},
     {"Agent Description-fr", "poisson"},
     {"Agent Description-fr", "second"},
     {"Agent Description", "fish"},
     {"Remove script", ""},
     {"Dependency 1", "fish.c16"},
     {"Web URL", "http://example.org"},
     {"Agent Animation String", "0 1 R"}},
};

std::vector<PrayChunk> MixedChunks()
{
    return {
        AgentChunk("AGNT", kFishTags, true),
        {kFileChunkType, "fish.c16", {1, 2, 3}, true},
        {{'A', 'B', 'C', 'D'}, "", {4, 5}, false},
        AgentChunk("EGGS", {{{"Agent Type", 0}}, {{"Genetics File", "norn*"}, {"Remove script", "not of eggs"}}}),
    };
}

} // namespace

TEST(AgentIO, TagsBecomeFieldsAndNoneIsLost)
{
    const AgentDocument document = Load(FileOf(MixedChunks()));
    ASSERT_EQ(document.blocks.size(), 2u);
    const AgentBlock& fish = document.blocks[0];
    EXPECT_EQ(fish.kind, AgentBlockKind::Agnt);
    EXPECT_EQ(fish.name, "Fish");
    EXPECT_TRUE(fish.compressed);
    EXPECT_EQ(fish.agentType, 3u);
    EXPECT_EQ(fish.installScripts, (std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(fish.removeScript, "");
    ASSERT_EQ(fish.descriptions.size(), 2u);
    EXPECT_EQ(fish.descriptions[0].text, "fish");
    EXPECT_EQ(fish.descriptions[1].language, 3);
    ASSERT_EQ(fish.dependencies.size(), 1u);
    EXPECT_EQ(fish.dependencies[0].file, "fish.c16");
    EXPECT_EQ(fish.dependencies[0].category, 2u);
    EXPECT_TRUE(fish.bioenergyValue.present);
    EXPECT_FALSE(fish.spriteFirstImage.present);
    EXPECT_EQ(fish.webIconBase.value, 4u);
    EXPECT_EQ(fish.webUrl, "http://example.org");
    EXPECT_EQ(fish.otherInts, (std::vector<PrayTagBlock::IntTag>{{"Web Label", 9}}));
    EXPECT_EQ(fish.otherStrings, (std::vector<PrayTagBlock::StringTag>{{"Script 3", "beyond the count"},
                                                                       {"Egg Glyph File", "of eggs only"},
                                                                       {"Agent Description-fr", "second"}}));

    const AgentBlock& eggs = document.blocks[1];
    EXPECT_EQ(eggs.eggs.geneticsFile, "norn*");
    EXPECT_FALSE(eggs.removeScript);
    EXPECT_EQ(eggs.otherStrings.size(), 1u);

    const std::vector<Order> order = {{Order::Agent, 0}, {Order::File, 0}, {Order::Other, 0}, {Order::Agent, 1}};
    EXPECT_EQ(document.order, order);
}

TEST(AgentIO, AnEditChangesOnlyItsBlock)
{
    const std::vector<PrayChunk> chunks = MixedChunks();
    const Bytes file = FileOf(chunks);
    AgentDocument document = Load(file);
    EXPECT_EQ(Save(document), file);

    document.blocks[1].eggs.geneticsFile = "ettin*";
    std::vector<PrayChunk> saved;
    wxString error;
    ASSERT_TRUE(PrayFormat::ReadBytes(Save(document), saved, error)) << error;
    ASSERT_EQ(saved.size(), chunks.size());
    for (std::size_t i = 0; i < 3; ++i)
        EXPECT_EQ(saved[i].data, chunks[i].data);
    PrayTagBlock eggs;
    ASSERT_TRUE(PrayFormat::ParseTagBlock(saved[3].data, eggs, error)) << error;
    EXPECT_EQ(eggs.strings,
              (std::vector<PrayTagBlock::StringTag>{{"Genetics File", "ettin*"}, {"Remove script", "not of eggs"}}));
}

TEST(AgentIO, EveryEditReachesTheFile)
{
    void (*const edits[])(AgentDocument&) = {
        [](auto& d) { d.blocks[0].kind = AgentBlockKind::Dsag; },
        [](auto& d) { d.blocks[0].name = "Shark"; },
        [](auto& d) { d.blocks[0].compressed = false; },
        [](auto& d) { d.blocks[0].agentType = 4; },
        [](auto& d) { d.blocks[0].descriptions[1].text = "requin"; },
        [](auto& d) { d.blocks[0].descriptions[0].language = 2; },
        [](auto& d) {
            d.blocks[0].descriptions.push_back({5, ""});
        },
        [](auto& d) { d.blocks[0].animationFile = "a"; },
        [](auto& d) { d.blocks[0].animationGallery = "a"; },
        [](auto& d) { d.blocks[0].animationString = "0 1"; },
        [](auto& d) {
            d.blocks[0].spriteFirstImage = {true, 0};
        },
        [](auto& d) { d.blocks[0].bioenergyValue.present = false; },
        [](auto& d) { d.blocks[0].webIconBase.value = 5; },
        [](auto& d) { d.blocks[0].webLabel = "a"; },
        [](auto& d) { d.blocks[0].webUrl.clear(); },
        [](auto& d) { d.blocks[0].webIcon = "a"; },
        [](auto& d) { d.blocks[0].webIconAnimationString = "a"; },
        [](auto& d) { d.blocks[0].removeScript.reset(); },
        [](auto& d) { d.blocks[0].removeScript = "kill targ"; },
        [](auto& d) { d.blocks[0].installScripts[1] = "2"; },
        [](auto& d) { std::swap(d.blocks[0].installScripts[0], d.blocks[0].installScripts[1]); },
        [](auto& d) { d.blocks[0].dependencies[0].file = "Fish.c16"; },
        [](auto& d) { d.blocks[0].dependencies[0].category = 6; },
        [](auto& d) { d.blocks[0].otherInts[0].second = 10; },
        [](auto& d) { d.blocks[0].otherStrings[2].first = "Agent Description-pl"; },
        [](auto& d) { d.blocks[1].eggs.animationString = "a"; },
        [](auto& d) {
            AddScriptParts(d, 0, {"new: simp", "kill targ"});
        },
        [](auto& d) { AddFile(d, "b.wav", {7}); },
        [](auto& d) { DuplicateAgentAsOtherType(d, 0); },
        [](auto& d) { RemoveItems(d, {{AgentItem::InstallScript}}); },
        [](auto& d) {
            d.files[0].data = {1, 2, 4};
        },
        [](auto& d) { d.files[0].compressed = false; },
        [](auto& d) { d.unknownChunks[0].data = {}; },
    };
    const Bytes file = FileOf(MixedChunks());
    for (std::size_t i = 0; i < std::size(edits); ++i) {
        AgentDocument document = Load(file);
        edits[i](document);
        const Bytes changed = Save(document);
        EXPECT_NE(changed, file) << i;
        AgentDocument saved = Load(changed);
        for (AgentDocument* each : {&document, &saved})
            for (AgentBlock& block : each->blocks)
                block.sourceData = {};
        EXPECT_EQ(saved.blocks, document.blocks) << i;
        EXPECT_EQ(saved.files, document.files) << i;
        EXPECT_EQ(saved.unknownChunks, document.unknownChunks) << i;
    }
}

TEST(AgentIO, WhatSaysTheSameKeepsItsBytes)
{
    // Other tools order tags in their own way, compress in their own way, and leave something after the last one.
    std::vector<PrayChunk> chunks = MixedChunks();
    Bytes tags = chunks[0].data.Get();
    tags.push_back('x');
    wxString error;
    Bytes packed = *ChunkData(tags).GetCompressed(error);
    packed[1] = 0x5E; // the mark of another compression level, with its check
    chunks[0].data = {tags, packed};
    const Bytes file = FileOf(chunks);

    AgentDocument document = Load(file);
    EXPECT_EQ(Save(document), file);
    AgentBlock& fish = document.blocks[0];
    fish.spriteFirstImage.value = 7; // which isn't present
    fish.webUrl += "/fish";
    fish.compressed = false;
    EXPECT_NE(Save(document), file);
    fish.webUrl.resize(fish.webUrl.size() - 5);
    fish.compressed = true;
    EXPECT_EQ(Save(document), file);
}

TEST(AgentIO, ALargeFileIsReadWhoeverWroteIt)
{
    const PrivateHome home;
    const auto size = static_cast<std::uint32_t>(FileUtil::kMaxFileSize);
    std::string header(FileUtil::AsText(FileOf({{kFileChunkType, "music.wav", {}, false}})));
    for (std::size_t field : {header.size() - 12, header.size() - 8})
        header[field + 3] = static_cast<char>(size >> 24);
    home.Write("large.agent", header);
    std::filesystem::resize_file(home.Path() / "large.agent", header.size() + size);

    AgentDocument document;
    wxString error;
    ASSERT_TRUE(AgentIO::Load(FileUtil::FromNativePath(home.Path() / "large.agent"), document, error)) << error;
    EXPECT_EQ(document.files[0].data.size(), size);
}

TEST(AgentIO, ChangedBlocksHoldTheirTagsInTheGamesOrder)
{
    AgentBlock block = Load(FileOf({AgentChunk("AGNT", kFishTags)})).blocks[0];
    block.animationString.clear();
    PrayTagBlock tags;
    SerializeAgentBlock(block, tags);
    EXPECT_EQ(tags.ints, (std::vector<PrayTagBlock::IntTag>{{"Agent Type", 3},
                                                            {"Agent Bioenergy Value", 0},
                                                            {"Web Icon Base", 4},
                                                            {"Dependency Count", 1},
                                                            {"Dependency Category 1", 2},
                                                            {"Script Count", 2},
                                                            {"Web Label", 9}}));
    EXPECT_EQ(tags.strings, (std::vector<PrayTagBlock::StringTag>{{"Agent Animation String", "0"},
                                                                  {"Web URL", "http://example.org"},
                                                                  {"Agent Description", "fish"},
                                                                  {"Agent Description-fr", "poisson"},
                                                                  {"Remove script", ""},
                                                                  {"Dependency 1", "fish.c16"},
                                                                  {"Script 1", "one"},
                                                                  {"Script 2", "two"},
                                                                  {"Script 3", "beyond the count"},
                                                                  {"Egg Glyph File", "of eggs only"},
                                                                  {"Agent Description-fr", "second"}}));
}

TEST(AgentIO, CountsThatPromiseMissingTagsAreRefused)
{
    const wxString chunk = "Failed to parse AGNT chunk 'Fish': Agent 'Fish': ";
    EXPECT_EQ(LoadError({{{"Script Count", 2}}, {{"Script 1", "one"}}}),
              chunk + "Script Count is 2 but 'Script 2' tag is missing");
    EXPECT_EQ(LoadError({{{"Script Count", 0x7FFFFFFF}}, {}}),
              chunk + "Script Count is 2147483647 but 'Script 1' tag is missing");
    EXPECT_EQ(LoadError({{{"Dependency Count", 1}}, {{"Dependency 1", "a"}}}),
              chunk + "Dependency Count is 1 but 'Dependency Category 1' tag is missing");
    EXPECT_EQ(LoadError({{{"Dependency Count", 1}}, {}}),
              chunk + "Dependency Count is 1 but 'Dependency 1' tag is missing");

    const AgentDocument negative = Load(FileOf({AgentChunk("AGNT", {{{"Script Count", 0xFFFFFFFF}}, {}})}));
    EXPECT_TRUE(negative.blocks[0].installScripts.empty());
}

TEST(AgentIO, AFileHasNoMoreTagsThanAnyoneWrites)
{
    // They compress to a file of some kilobytes.
    const PrayTagBlock many = {std::vector<PrayTagBlock::IntTag>(600'000), {}};
    const Bytes file = FileOf({AgentChunk("AGNT", many, true), AgentChunk("DSAG", many, true)});
    AgentDocument document;
    wxString error;
    EXPECT_FALSE(AgentIO::LoadFromBuffer(file, document, error));
    EXPECT_TRUE(error.Contains("more than 1000000 tags in total")) << error;
    ContainerFile container;
    EXPECT_FALSE(container.Parse(file));
    EXPECT_TRUE(container.error.Contains("more than 1000000 tags in total")) << error;
}

TEST(AgentIO, DocumentsThatTheGamesRefuseAreNotSaved)
{
    const struct
    {
        void (*spoil)(AgentDocument&);
        const char* error;
    } cases[] = {
        {[](auto& d) { d.blocks[1].name.clear(); }, "Agent block 1 has an empty chunk name"},
        {[](auto& d) { d.blocks[0].name = std::string(128, 'x'); },
         "name exceeds the PRAY chunk-name field (127-byte) limit"},
        {[](auto& d) {
             d.blocks[0].dependencies = {{"a", 12}, {"", 0}};
         },
         "Agent 'Fish' dependency 2 has empty filename"},
        {[](auto& d) { d.blocks[0].dependencies[0].category = 8; },
         "Agent 'Fish' dependency 'fish.c16' has invalid category 8 (engine rejects this value)"},
        {[](auto& d) { d.blocks[0].installScripts[1].clear(); }, "Agent 'Fish' script 2 is empty"},
        {[](auto& d) {
             d.blocks[0].descriptions = {{1, "a"}, {0, "b"}, {1, "c"}};
         },
         "Agent 'Fish' has multiple descriptions for language 'German'"},
        {[](auto& d) { d.files[0].name.clear(); }, "FILE chunk 0 has an empty chunk name"},
        {[](auto& d) {
             d.files[0].data = Bytes((256 << 20) + 1); // more than is unpacked again
             d.files[0].compressed = true;
         },
         "is too large to be stored compressed (the limit is 256 MB). The file couldn't be opened again."},
    };
    for (const auto& [spoil, message] : cases) {
        AgentDocument document = Load(FileOf(MixedChunks()));
        spoil(document);
        Bytes out = {1};
        wxString error;
        EXPECT_FALSE(AgentIO::SaveToBuffer(document, out, error));
        EXPECT_TRUE(error.EndsWith(message)) << error;
        EXPECT_EQ(out, Bytes{1});

        // A recovery copy has what the user has so far.
        ASSERT_TRUE(AgentIO::SaveUnchecked(document, out, error)) << error;
        const AgentDocument copy = Load(out);
        EXPECT_EQ(copy.blocks.size(), document.blocks.size());
        EXPECT_EQ(copy.blocks[0].installScripts, document.blocks[0].installScripts);
        EXPECT_EQ(copy.files.size(), document.files.size());
    }
}

TEST(AgentIO, EveryItemIsWrittenOnceWhateverTheOrderSays)
{
    AgentDocument document = Load(FileOf(MixedChunks()));
    document.order = {{Order::Other, 0}, {Order::Agent, 7}, {Order::Other, 0}, {Order::Agent, -1}, {Order::Agent, 1}};
    std::vector<PrayChunk> saved;
    wxString error;
    ASSERT_TRUE(PrayFormat::ReadBytes(Save(document), saved, error)) << error;
    std::string types;
    for (const PrayChunk& chunk : saved)
        types += std::string(PrayFormat::TypeText(chunk.type)) + ' ';
    EXPECT_EQ(types, "ABCD EGGS AGNT FILE ");
}

TEST(AgentIO, ScriptsAreFoundByTheirNumbers)
{
    AgentDocument document = Load(FileOf(MixedChunks()));
    using Id = AgentScriptId;
    EXPECT_EQ(*document.GetScript({0, Id::Install, 2}), "two");
    EXPECT_EQ(*document.GetScript({0, Id::Remove, 0}), "");
    for (const Id& missing : {Id{0, Id::Install, 0}, Id{0, Id::Install, 3}, Id{1, Id::Remove, 0}, Id{-1, Id::Remove, 0},
                              Id{2, Id::Remove, 0}, Id{0, static_cast<Id::Kind>(2), 1}})
        EXPECT_EQ(document.GetScript(missing), nullptr);
}

TEST(AgentIO, MutatedFilesAreReadOrRefused)
{
    std::vector<PrayChunk> chunks = MixedChunks();
    const std::string packed(FileUtil::AsText(FileOf(chunks)));
    chunks[0].compressed = false;
    const std::string plain(FileUtil::AsText(FileOf(chunks)));
    ReadMutations({packed, plain}, [](std::string_view input) {
        AgentDocument document;
        wxString error;
        if (!AgentIO::LoadFromBuffer(FileUtil::AsBytes(input), document, error)) {
            EXPECT_FALSE(error.empty());
            return;
        }
        Bytes written;
        if (AgentIO::SaveToBuffer(document, written, error)) {
            EXPECT_EQ(written.size(), input.size());
        }
    });
}

TEST(AgentTables, ReservedTagsDependOnTheKindOfBlock)
{
    using enum AgentBlockKind;
    EXPECT_TRUE(IsReservedIntTag(Agnt, "Web Icon Base"));
    EXPECT_FALSE(IsReservedIntTag(Eggs, "Web Icon Base"));
    EXPECT_TRUE(IsReservedIntTag(Eggs, "Dependency Count"));
    EXPECT_FALSE(IsReservedStringTag(Agnt, "Agent Type"));
    EXPECT_TRUE(IsReservedStringTag(Dsag, "Agent Description-nl"));
    EXPECT_TRUE(IsReservedStringTag(Eggs, "Egg Gallery male"));
    EXPECT_FALSE(IsReservedStringTag(Agnt, "Egg Gallery male"));
}

TEST(AgentTables, FilesAreSortedByTheirExtensions)
{
    const std::pair<const char*, const char*> cases[] = {
        {"OGG", "Sounds"}, {"blk32", "Backgrounds"}, {"agent", "PRAY File"}, {"ceshad", "Shaders"},
        {"", "Images"},    {"wav mng", "Images"},    {"txt", "Images"},
    };
    for (const auto& [extension, category] : cases)
        EXPECT_STREQ(DependencyCategoryName(GuessCategoryFromExtension(extension)), category) << extension;
    EXPECT_STREQ(DependencyCategoryName(9), "Invalid");
}
