/*
 * Checks the container of a built shader from both sides: what PackContainer writes, and what
 * Inspect reads or refuses. The format is a header of 24 bytes, a table with 12 bytes for each
 * section and then the data. Good packs come from PackContainer, while Container puts together
 * tables that it wouldn't write, with wrong counts, ranges that leave the file or sections that
 * overlap.
 */
#include "shaders/core/ShaderPack.h"

#include "core/FileUtil.h"

#include <gtest/gtest.h>

using namespace CeshadBuilder;

namespace {

std::vector<std::uint8_t> Bytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

PackContents Sample()
{
    // Every margin differs, so that swapped sides are noticed, and 4096 needs more than one byte.
    const BuildMarkers markers = {.scene = true, .bleedLeft = 1, .bleedTop = 2, .bleedRight = 3, .bleedBottom = 4096};
    return {.glsl = Bytes("source"),
            .spirv = Bytes("spirv-"),
            .msl = Bytes("msl"),
            .hlsl51 = Bytes("hlsl"),
            .meta = MakeMeta(markers),
            .dxil = Bytes("dxil!")};
}

struct Entry
{
    // Must have four characters, or the entry wouldn't fill its 12 bytes and those behind it would
    // shift.
    std::string_view tag;
    std::uint32_t offset;
    std::uint32_t size;
};

/// A container with any table and `extra` bytes after it.
std::vector<std::uint8_t> Container(std::uint32_t count, const std::vector<Entry>& entries, std::size_t extra = 0)
{
    // 8 bytes of magic and four numbers of 4 bytes make the 24 of the header. The count is the
    // third number, at byte 16, and needn't match the entries given.
    std::vector<std::uint8_t> bytes = Bytes("CESHADPK");
    for (std::uint32_t value : {1u, 1u, count, 0u})
        FileUtil::PutU32(bytes, value);
    for (const Entry& entry : entries) {
        FileUtil::PutBytes(bytes, entry.tag);
        FileUtil::PutU32(bytes, entry.offset);
        FileUtil::PutU32(bytes, entry.size);
    }
    // The filler isn't zero, so a value read from it can be told from one that was never set.
    bytes.resize(bytes.size() + extra, 7);
    return bytes;
}

} // namespace

TEST(ShaderPack, HoldsWhatWasPutIntoIt)
{
    const std::vector<std::uint8_t> pack = PackContainer(Sample());
    // Six sections, as the sample has no DXBC. The data therefore starts at 24 + 6 * 12 = 96, and
    // the sections follow each other without gaps.
    EXPECT_EQ(pack[16], 6);
    EXPECT_EQ(std::string(pack.begin() + 24, pack.begin() + 28), "GLSL");
    EXPECT_EQ(pack[28], 96);
    EXPECT_EQ(std::string(pack.begin() + 96, pack.begin() + 108), "sourcespirv-");

    const PackInfo info = Inspect(pack);
    EXPECT_TRUE(info.ok) << info.error;
    EXPECT_EQ(info.glsl, "source");
    EXPECT_EQ(info.spirvBytes, 6u);
    EXPECT_EQ(info.mslBytes, 3u);
    EXPECT_EQ(info.hlslBytes, 4u);
    EXPECT_EQ(info.metaBytes, 20u);
    EXPECT_EQ(info.dxilBytes, 5u);
    EXPECT_EQ(info.dxbcBytes, 0u);
    EXPECT_TRUE(info.markers.scene);
    EXPECT_EQ(info.markers.bleedLeft, 1u);
    EXPECT_EQ(info.markers.bleedTop, 2u);
    EXPECT_EQ(info.markers.bleedRight, 3u);
    EXPECT_EQ(info.markers.bleedBottom, 4096u);

    PackContents full = Sample();
    full.dxbc = Bytes("dxbc");
    EXPECT_EQ(Inspect(PackContainer(full)).dxbcBytes, 4u);
}

TEST(ShaderPack, SaysWhyItIsNone)
{
    // The end of a table with four entries, 72, is the first offset that a section may have.
    const std::uint32_t end = 24 + 4 * 12;
    const Entry empty = {"GLSL", end, 0};
    // The bytes go from too short to nearly right, so that each check is reached. Three entries
    // for a count of 4 end at 60, before 72. Offset 71 is inside the file but still in the table.
    // In the last case offset plus size would wrap round to 71 in 32 bits and seem to fit.
    const struct
    {
        std::vector<std::uint8_t> bytes;
        const char* error;
    } cases[] = {
        {std::vector<std::uint8_t>(23), "file is too small to be a .ceshad container"},
        {std::vector<std::uint8_t>(24), "not a .ceshad container (bad magic)"},
        {Container(3, {}), "unexpected section count 3 (expected 4..7)"},
        {Container(8, {}), "unexpected section count 8 (expected 4..7)"},
        {Container(4, {empty, empty, empty}), "truncated .ceshad section table"},
        {Container(4, {{"GLSL", end - 1, 1}, empty, empty, empty}, 9),
         "section 0 runs outside the file (offset 71, size 1)"},
        {Container(4, {empty, {"META", end, 0xFFFFFFFF}, empty, empty}, 9),
         "section 1 runs outside the file (offset 72, size 4294967295)"},
    };
    for (const auto& [bytes, error] : cases) {
        const PackInfo info = Inspect(bytes);
        EXPECT_FALSE(info.ok);
        EXPECT_EQ(info.error, error);
    }
}

TEST(ShaderPack, MayLackPartsAndHoldUnknownOnes)
{
    const std::uint32_t end = 24 + 5 * 12;
    // The file has 84 + 12 = 96 bytes. The empty "SPV " section starts exactly at its end, which
    // is allowed, and so are an unknown tag and sections that share bytes.
    const std::vector<std::uint8_t> bytes = Container(
        5, {{"GLSL", end, 2}, {"META", end, 12}, {"????", end + 3, 4}, {"SPV ", end + 12, 0}, {"GLSL", end, 5}}, 12);
    const PackInfo info = Inspect(bytes);
    EXPECT_TRUE(info.ok) << info.error;
    EXPECT_EQ(info.glsl.size(), 5u) << "the later one of two counts";
    // META has 12 bytes here instead of 20. It is read as far as it goes: the right margin comes
    // from the filler, the bottom one stays 0.
    EXPECT_EQ(info.markers.bleedRight, 0x07070707u);
    EXPECT_EQ(info.markers.bleedBottom, 0u);
    EXPECT_FALSE(info.markers.scene);
}
