/*
 * Writes PRAY containers and tag blocks, reads them back and checks both the result and the exact
 * wording of refusals. Good input goes through WriteBytes and ReadBytes, and a second write must
 * give the same bytes as the first. Bad input is built by hand with RawChunk, because its sizes
 * and flags have to disagree with the payload, and ReadError returns the message. The tag block
 * tests do the same one level down, with SerializeTagBlock and ParseTagBlock, and end with mutated
 * input.
 */
#include "formats/PrayFormat.h"

#include "core/FileUtil.h"
#include "formats/PrayTagBlock.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

using PrayFormat::PrayChunk;
using PrayFormat::PrayTagBlock;
using Bytes = std::vector<std::uint8_t>;

namespace {

constexpr PrayFormat::ChunkType kFile = {'F', 'I', 'L', 'E'};

// A failed compression is recorded as a test failure but doesn't stop the caller, which then goes
// on with whatever is in the result.
Bytes Pack(const std::string& text)
{
    Bytes packed;
    wxString error;
    const auto bytes = FileUtil::AsBytes(text);
    EXPECT_TRUE(PrayFormat::Compress(bytes, packed, error)) << error;
    return packed;
}

/// A chunk as it stands in a file, with sizes and flags that may be false.
std::string RawChunk(std::string name, std::uint32_t storedSize, std::uint32_t size, std::uint32_t flags,
                     std::string_view payload = {})
{
    // The name field has a fixed width, so the name is filled up with zero bytes. With the type
    // (4) and three numbers (12) a header takes 144 bytes, and after the file's own 4 bytes the
    // first payload starts at 148, the offset in the messages below.
    name.resize(128);
    Bytes numbers;
    for (std::uint32_t number : {storedSize, size, flags})
        FileUtil::PutU32(numbers, number);
    return "FILE" + name + std::string(FileUtil::AsText(numbers)) + std::string(payload);
}

// The chunks read before the fault are dropped; only the refusal and its message count here.
wxString ReadError(const std::string& file)
{
    std::vector<PrayChunk> chunks;
    wxString error;
    EXPECT_FALSE(PrayFormat::ReadBytes(FileUtil::AsBytes(file), chunks, error));
    return error;
}

std::string TagBytes(const PrayTagBlock& block)
{
    return std::string(FileUtil::AsText(PrayFormat::SerializeTagBlock(block)));
}

} // namespace

TEST(PrayFormat, ChunksSurviveWritingAndReading)
{
    const std::vector<PrayChunk> chunks = {
        {{'A', 'B', 'C', 'D'}, "plain", {1, 2, 3}, false},
        {kFile, "packed", Bytes(5000, 7), true},
        {kFile, "empty", {}, true},
    };
    Bytes file;
    wxString error;
    ASSERT_TRUE(PrayFormat::WriteBytes(chunks, file, error)) << error;
    // The magic and three headers take 4 + 3 × 144 = 436 bytes, so the 5000 equal bytes must
    // really have been compressed to stay below 1000.
    EXPECT_LT(file.size(), 1000u);

    std::vector<PrayChunk> read;
    ASSERT_TRUE(PrayFormat::ReadBytes(file, read, error)) << error;
    ASSERT_EQ(read.size(), chunks.size());
    for (std::size_t i = 0; i < chunks.size(); ++i) {
        EXPECT_EQ(read[i].type, chunks[i].type);
        EXPECT_EQ(read[i].name, chunks[i].name);
        EXPECT_EQ(read[i].data, chunks[i].data);
        EXPECT_EQ(read[i].compressed, chunks[i].compressed);
    }
    Bytes again;
    ASSERT_TRUE(PrayFormat::WriteBytes(read, again, error)) << error;
    EXPECT_EQ(again, file);
}

TEST(PrayFormat, PayloadOfAnotherCompressorIsWrittenBackAsItWas)
{
    std::string payload(FileUtil::AsText(Pack("text")));
    payload[1] = '\x5E'; // the mark of another compression level, with its check
    // The declared size 4 is the length of "text", and flag 1 says that the payload is compressed.
    const std::string file = "PRAY" + RawChunk("a", static_cast<std::uint32_t>(payload.size()), 4, 1, payload);
    std::vector<PrayChunk> chunks;
    Bytes written;
    wxString error;
    ASSERT_TRUE(PrayFormat::ReadBytes(FileUtil::AsBytes(file), chunks, error)) << error;
    ASSERT_TRUE(PrayFormat::WriteBytes(chunks, written, error)) << error;
    // Compressing "text" again would bring back the byte that was overwritten, so equality shows
    // that the stored payload was kept and reused.
    EXPECT_EQ(FileUtil::AsText(written), file);
}

TEST(PrayFormat, WhatCouldntBeReadAgainIsntCompressed)
{
    // One byte more than 268435456, the largest size the reader will decompress for one chunk.
    const ChunkData large(Bytes((256 << 20) + 1));
    // Four of these make 1000 MiB and stay within the reader's total of 1024 MiB; a fifth makes
    // 1250 and doesn't.
    const PrayChunk packed{kFile, "music.wav", Bytes(250 << 20), true};
    const struct
    {
        std::vector<PrayChunk> chunks;
        // Index of the one chunk that may not stay compressed. In the second case it is 5, not 4,
        // because the uncompressed chunk at index 2 doesn't count towards the total: with it,
        // index 4 would already reach 1256 MiB.
        std::size_t refused;
        const char* reason;
    } cases[] = {
        {{{kFile, "a", {1}, true}, {kFile, "long.wav", large, true}}, 1, "'long.wav' is too large"},
        {{packed, packed, {kFile, "a", large, false}, packed, packed, packed}, 5, "such as 'music.wav'"},
    };
    for (const auto& [chunks, refused, reason] : cases) {
        // Starts with a byte of its own, to show that a refused write leaves the caller's buffer
        // as it was.
        Bytes file = {1};
        wxString error;
        EXPECT_FALSE(PrayFormat::WriteBytes(chunks, file, error));
        EXPECT_TRUE(error.Contains(reason)) << error;
        EXPECT_EQ(file, Bytes{1});

        std::vector<PrayChunk> readable = chunks;
        // Clears the flag of the refused chunk alone; the others stay compressed, and a chunk that
        // was plain stays plain.
        PrayFormat::KeepReadable(readable);
        for (std::size_t i = 0; i < chunks.size(); ++i)
            EXPECT_EQ(readable[i].compressed, chunks[i].compressed && i != refused) << i;
    }
}

TEST(PrayFormat, NamesEndInAZeroByteWhateverTheyHold)
{
    // A name of 128 characters would leave no room for the closing zero byte and loses its last
    // one. The second name needs its explicit length 3, or the literal would end at the inner
    // zero; that zero is dropped in the file, which gives "ab".
    const std::vector<PrayChunk> chunks = {
        {kFile, std::string(128, 'x'), {}, false},
        {kFile, std::string("a\0b", 3), {}, false},
    };
    Bytes file;
    std::vector<PrayChunk> read;
    wxString error;
    ASSERT_TRUE(PrayFormat::WriteBytes(chunks, file, error)) << error;
    ASSERT_TRUE(PrayFormat::ReadBytes(file, read, error)) << error;
    EXPECT_EQ(read[0].name, std::string(127, 'x'));
    EXPECT_EQ(read[1].name, "ab");
}

TEST(PrayFormat, DamagedFilesAreRefusedWithTheReason)
{
    const std::string packed(FileUtil::AsText(Pack("text")));
    const auto size = static_cast<std::uint32_t>(packed.size());
    // The cases sit on the edges of the checks. 143 bytes are one short of a header. A size of
    // 268435456 is still tried and fails only on the real length 4, while one more is refused
    // beforehand. 0x80000000 breaks both limits and gets the message about the total, so that
    // check comes first. Codes -3 and -5 are zlib's data error and buffer error: no zlib stream at
    // all, and output that doesn't fit the declared 3 bytes.
    const struct
    {
        // What follows the magic, which the loop puts in front.
        std::string chunks;
        const char* error;
    } cases[] = {
        {std::string(143, 'x'), "PRAY file has 143 trailing bytes after the last complete chunk header"},
        {RawChunk("a", 5, 5, 0, "1234"),
         "PRAY chunk 'a' data extends past EOF (offset=148, compressedSize=5, fileSize=152)"},
        {RawChunk("a", 0xFFFFFFFF, 0xFFFFFFFF, 0),
         "PRAY chunk 'a' data extends past EOF (offset=148, compressedSize=4294967295, fileSize=148)"},
        {RawChunk("a", 4, 3, 0, "1234"), "Chunk 'a': uncompressed chunk has size mismatch (4 != 3)"},
        {RawChunk("a", 4, 4, 1, "1234"), "Chunk 'a': zlib decompression failed (code -3)"},
        {RawChunk("a", size, 5, 1, packed), "Chunk 'a': Decompressed size mismatch: expected 5, got 4"},
        {RawChunk("a", size, 3, 1, packed), "Chunk 'a': zlib decompression failed (code -5)"},
        {RawChunk("a", size, 268435456, 1, packed), "Chunk 'a': Decompressed size mismatch: expected 268435456, got 4"},
        {RawChunk("a", size, 268435457, 1, packed),
         "Chunk 'a': Refusing to decompress: declared uncompressed size 268435457 exceeds 268435456-byte safety cap "
         "(likely malformed file)"},
        {RawChunk("a", size, 0x80000000, 1, packed),
         "Refusing to decompress chunk 'a': the file's chunks declare more than 1073741824 bytes in total (likely "
         "malformed file)"},
    };
    for (const auto& [chunks, error] : cases)
        EXPECT_EQ(ReadError("PRAY" + chunks), error);
    // A file shorter than the magic gets the same message as one with the wrong letters, and case
    // matters.
    EXPECT_EQ(ReadError("PRA"), "Not a valid PRAY file (missing 'PRAY' magic)");
    EXPECT_EQ(ReadError("pray"), "Not a valid PRAY file (missing 'PRAY' magic)");
}

TEST(PrayTagBlock, SettersChangeTheFirstTagOfAName)
{
    // Names may occur twice. A setter changes the first match, leaves the later one alone, and
    // appends a tag when the name is new.
    PrayTagBlock block{{{"Count", 1}, {"Count", 2}}, {{"Script 1", "a"}, {"Script 1", "b"}}};
    block.SetInt("Count", 5);
    block.SetInt("New", 6);
    block.SetString("Script 1", "c");
    EXPECT_EQ(block.ints, (std::vector<PrayTagBlock::IntTag>{{"Count", 5}, {"Count", 2}, {"New", 6}}));
    EXPECT_EQ(block.strings, (std::vector<PrayTagBlock::StringTag>{{"Script 1", "c"}, {"Script 1", "b"}}));

    PrayTagBlock read;
    wxString error;
    Bytes bytes = PrayFormat::SerializeTagBlock(block);
    // A byte after the last tag is no error: the parser stops when its counts are used up.
    bytes.push_back('x');
    ASSERT_TRUE(PrayFormat::ParseTagBlock(bytes, read, error)) << error;
    EXPECT_EQ(read.ints, block.ints);
    EXPECT_EQ(read.strings, block.strings);
}

TEST(PrayTagBlock, TruncatedBlocksNameTheMissingField)
{
    const auto number = [](std::uint32_t value) {
        Bytes bytes;
        FileUtil::PutU32(bytes, value);
        return std::string(FileUtil::AsText(bytes));
    };
    const std::string one = number(1), none = number(0), huge = number(0xFFFFFFFF);
    // A message gives the field, where it starts, how many bytes it needs and how many there are.
    // For one + one + "a" the count and the name length take 8 bytes and the name 1, so the value
    // is looked for at 9. The huge counts and lengths must end in a refusal too, not in a sum that
    // wraps round.
    const struct
    {
        std::string bytes;
        const char* error;
    } cases[] = {
        {"", "int count (offset=0, need=4, size=0)"},
        {one, "int tag name length (offset=4, need=4, size=4)"},
        {huge + huge, "int tag name (offset=8, need=4294967295, size=8)"},
        {one + one + "a", "int tag value (offset=9, need=4, size=9)"},
        {none, "str count (offset=4, need=4, size=4)"},
        {none + huge, "str tag name length (offset=8, need=4, size=8)"},
        {none + one + one, "str tag name (offset=12, need=1, size=12)"},
        {none + one + none, "str tag value length (offset=12, need=4, size=12)"},
        {none + one + none + huge, "str tag value (offset=16, need=4294967295, size=16)"},
    };
    for (const auto& [bytes, message] : cases) {
        PrayTagBlock block;
        wxString error;
        EXPECT_FALSE(PrayFormat::ParseTagBlock(FileUtil::AsBytes(bytes), block, error));
        EXPECT_EQ(error, wxString("Tag block truncated reading ") + message);
    }
}

TEST(PrayTagBlock, MutatedBlocksAreReadOrRefused)
{
    const std::string sample = TagBytes({{{"Agent Type", 0}, {"Script Count", 1}}, {{"Script 1", "inst"}}});
    ReadMutations({sample}, [](std::string_view input) {
        PrayTagBlock block;
        wxString error;
        if (!PrayFormat::ParseTagBlock(FileUtil::AsBytes(input), block, error)) {
            EXPECT_TRUE(error.StartsWith("Tag block truncated reading "));
            return;
        }
        const std::string written = TagBytes(block);
        // Only the beginning is compared, since the parser accepts bytes after the block.
        EXPECT_EQ(written, input.substr(0, written.size()));
    });
}
