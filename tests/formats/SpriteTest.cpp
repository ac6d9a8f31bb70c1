/*
 * Decodes small hand-made sprite files and compares the pictures pixel by pixel, for the S16, C16,
 * S32, SPR and BLK formats. The files are strings put together from little-endian fields, with
 * offsets counted by hand. The decoders share one signature, Decoder, so Decode, DecodeError and
 * the table of damaged files can take any of them; Compose fits the whole-image BLK function to
 * it. The last test feeds mutated files to every decoder and asks only that a picture reported as
 * read is whole.
 */
#include "ByteBuilder.h"
#include "SamplePngs.h"
#include "formats/BlkImage.h"
#include "formats/CobImageCodec.h"
#include "formats/SpriteFrames.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

using CobImageCodec::SpriteFrameInfo;

namespace {

using Pixels = std::vector<std::uint32_t>;
using Decoder = bool (*)(std::span<const std::uint8_t>, int, CobImage&, wxString&);

// A pixel that nothing was painted on, as opposed to kBlack, which is opaque.
constexpr std::uint32_t kNothing = 0;
constexpr std::uint32_t kBlack = PackPixel(0, 0, 0);
constexpr std::uint32_t kWhite = PackPixel(255, 255, 255);
constexpr std::uint32_t kRed = PackPixel(255, 0, 0);

// An entry takes 8 bytes. The offsets below follow from that: after a 6-byte header and two
// entries, data starts at 6 + 2 × 8 = 22.
std::string TableEntry(std::uint32_t offset, unsigned width, unsigned height)
{
    return U32(offset) + U16(width) + U16(height);
}

// A failure is recorded with the decoder's message, and the picture is returned all the same, so
// the comparison in the caller will usually fail too.
CobImage Decode(Decoder decoder, const std::string& file, int index = 0)
{
    CobImage picture;
    wxString error;
    EXPECT_TRUE(decoder(FileUtil::AsBytes(file), index, picture, error)) << error;
    return picture;
}

wxString DecodeError(Decoder decoder, const std::string& file, int index = 0)
{
    CobImage picture;
    wxString error;
    EXPECT_FALSE(decoder(FileUtil::AsBytes(file), index, picture, error));
    return error;
}

// The index is ignored, because the tiles are put together into one image.
bool Compose(std::span<const std::uint8_t> data, int, CobImage& picture, wxString& error)
{
    return ComposeBlkImage(data, picture, error);
}

/// A C16 file with one frame in RGB555, given its scanlines.
std::string C16(unsigned width, unsigned height, const std::string& lines)
{
    // There is one offset for each line after the first. The max keeps a height of 0 from wrapping
    // round to a huge count. The offsets are left at zero, which works because the lines are read
    // one after the other.
    const std::string lineOffsets(4 * (std::max(height, 1u) - 1), '\0');
    // 14 is the 6-byte header plus one table entry; the entry points behind the line offsets, at
    // the first line.
    const auto begin = static_cast<std::uint32_t>(14 + lineOffsets.size());
    return U32(2) + U16(1) + TableEntry(begin, width, height) + lineOffsets + lines;
}

// The second frame is 0 wide and needs no data, so it can share offset 22. In RGB555 the top bit
// isn't part of the colour: 0x8000 is black, whereas a plain 0 is transparent.
const std::string kS16 =
    U32(0) + U16(2) + TableEntry(22, 3, 1) + TableEntry(22, 0, 5) + U16(0x8000) + U16(0) + U16(0x7FFF);

/// A sprite file as the game has it, and the same with its frame count in four bytes.
const std::string kSpr = U16(2) + TableEntry(18, 2, 1) + TableEntry(19, 1, 2) + U8(9) + U8(200) + U8(0);
// The longer count moves everything by two bytes, from 18 and 19 to 20 and 21. The frames overlap:
// the byte 200 is the last pixel of the first and the first pixel of the second.
const std::string kLongCountSpr = U32(2) + TableEntry(20, 2, 1) + TableEntry(21, 1, 2) + U8(9) + U8(200) + U8(0);

/// A transparent run of three pixels, then two colours.
const std::string kC16Line = U16(6) + U16(5) + U16(0) + U16(0x7C00) + U16(0);

// The table claims 9 x 9 for both frames, although the pictures are 3 x 1 and 2 x 2. The size
// inside the PNG is the one that must come out.
const std::string kS32 = U32(4) + U16(2) + TableEntry(22, 9, 9) +
                         TableEntry(static_cast<std::uint32_t>(22 + kColourPng.size()), 9, 9) + kColourPng + kGreyPng;

// The header takes 4 + 3 × 2 = 10 bytes, so the data of a file with two tiles starts at 26. The
// tile count is stored next to the grid size and has to be its product.
std::string BlkHeaderBytes(unsigned typeFlag, unsigned wide, unsigned tall)
{
    return U32(typeFlag) + U16(wide) + U16(tall) + U16(wide * tall);
}

/// Two columns and one row. The second tile is smaller than the first.
const std::string kBlk = BlkHeaderBytes(1, 2, 1) + TableEntry(0, 2, 2) + TableEntry(0, 1, 1) + U16(0xFFFF) + U16(0) +
                         U16(0) + U16(0xFFFF) + U16(0xF800);

// One column of two cells, 2 x 1 each, while the pictures are 3 x 1 and 2 x 2.
const std::string kPngBlk = BlkHeaderBytes(4, 1, 2) + TableEntry(26, 2, 1) +
                            TableEntry(static_cast<std::uint32_t>(26 + kColourPng.size()), 2, 1) + kColourPng +
                            kGreyPng;

/// Two cells with pictures that may be larger.
std::string BlkOf(const std::string& left, const std::string& right)
{
    // The right picture follows directly after the left one, so its offset depends on the left
    // one's length.
    const auto second = static_cast<std::uint32_t>(26 + left.size());
    return BlkHeaderBytes(4, 2, 1) + TableEntry(26, 1, 1) + TableEntry(second, 1, 1) + left + right;
}

} // namespace

TEST(SpriteFrames, S16HoldsPlainFrames)
{
    std::vector<SpriteFrameInfo> frames;
    wxString error;
    ASSERT_TRUE(CobImageCodec::ReadS16FrameTable(FileUtil::AsBytes(kS16), frames, error));
    EXPECT_EQ(frames, (std::vector<SpriteFrameInfo>{{3, 1, 22}, {0, 5, 22}}));
    EXPECT_EQ(Decode(CobImageCodec::DecodeS16Frame, kS16), (CobImage{3, 1, {kBlack, kNothing, kWhite}}));
    // A frame without width still decodes here, and keeps its height.
    EXPECT_EQ(Decode(CobImageCodec::DecodeS16Frame, kS16, 1), (CobImage{0, 5, {}}));

    std::string rgb565 = kS16;
    // Changes the low byte of the type flag to 1, for RGB565. The same 0x8000 is now a red of 16
    // out of 31, and 16 × 255 / 31 is about 132.
    rgb565[0] = 1;
    EXPECT_EQ(Decode(CobImageCodec::DecodeS16Frame, rgb565).pixels[0], PackPixel(132, 0, 0));
}

TEST(SpriteFrames, C16HoldsRuns)
{
    // The low bit of a run's number tells colours from transparency and the rest is the length: 6
    // is 3 transparent pixels, 5 is 2 colours, and 0 ends the line. Inside a colour run the value
    // 0 is black, unlike in S16.
    EXPECT_EQ(Decode(DecodeC16Frame, C16(5, 2, kC16Line + kC16Line)),
              (CobImage{5,
                        2,
                        {kNothing, kNothing, kNothing, kBlack, kRed, //
                         kNothing, kNothing, kNothing, kBlack, kRed}}));
    // A frame of one line has no line offsets: the next frame follows at once.
    const std::string two = U32(2) + U16(2) + TableEntry(22, 5, 1) + TableEntry(32, 0, 1) + kC16Line + U16(0);
    std::vector<SpriteFrameInfo> frames;
    wxString error;
    ASSERT_TRUE(WalkC16Frames(FileUtil::AsBytes(two), frames, error)) << error;
    EXPECT_EQ(frames, (std::vector<SpriteFrameInfo>{{5, 1, 22}, {0, 1, 32}}));
    // A line without width still has its end mark, the last two bytes of the file.
    EXPECT_EQ(Decode(DecodeC16Frame, two, 1), (CobImage{0, 1, {}}));
}

TEST(SpriteFrames, S32HoldsPngPictures)
{
    // The blue is kept although its alpha is 0, so such a pixel isn't the same as kNothing.
    const Pixels colours = {kRed, PackPixel(0, 255, 0, 128), PackPixel(0, 0, 255, 0)};
    EXPECT_EQ(Decode(DecodeS32Frame, kS32), (CobImage{3, 1, colours}));
    EXPECT_EQ(Decode(DecodeS32Frame, kS32, 1), (CobImage{2, 2, {kBlack, kWhite, kWhite, kBlack}}));
}

TEST(SpriteFrames, SprHoldsColoursOfThePalette)
{
    const C1Palette& palette = LoadPaletteOnce().colours;
    // The palette holds three bytes for a colour. Index 0 is an ordinary opaque colour here, as
    // the second frame shows.
    const auto colour = [&](std::size_t i) {
        return PackPixel(palette[3 * i], palette[3 * i + 1], palette[3 * i + 2]);
    };
    // Both ways of storing the count must give the same two pictures.
    for (const std::string& file : {kSpr, kLongCountSpr}) {
        std::vector<SpriteFrameInfo> frames;
        wxString error;
        ASSERT_TRUE(CobImageCodec::ReadSprFrameTable(FileUtil::AsBytes(file), frames, error)) << error;
        ASSERT_EQ(frames.size(), 2u);
        EXPECT_EQ(frames[1].width, 1);
        EXPECT_EQ(Decode(CobImageCodec::DecodeSprFrame, file), (CobImage{2, 1, {colour(9), colour(200)}}));
        EXPECT_EQ(Decode(CobImageCodec::DecodeSprFrame, file, 1), (CobImage{1, 2, {colour(200), colour(0)}}));
    }
}

TEST(BlkImage, TilesFormColumns)
{
    // The first tile sets the cell size, 2 x 2, so the image is 4 x 2. The second tile fills only
    // the top left pixel of its cell, and the rest stays unpainted.
    EXPECT_EQ(Decode(Compose, kBlk),
              (CobImage{4, 2, {kWhite, kBlack, kRed, kNothing, kBlack, kWhite, kNothing, kNothing}}));
    // A single tile comes in its own size, without the padding of its cell.
    EXPECT_EQ(Decode(DecodeBlkRawTile, kBlk, 1), (CobImage{1, 1, {kRed}}));

    // Each picture reaches beyond its cell, and is cut off only where the whole ends.
    EXPECT_EQ(Decode(Compose, kPngBlk), (CobImage{2, 2, {kRed, PackPixel(0, 255, 0, 128), kBlack, kWhite}}));
    // Nothing is cut off when a tile is read alone: the picture keeps both rows, though its cell
    // has one.
    EXPECT_EQ(Decode(DecodeBlkRawTile, kPngBlk, 1).height, 2);

    // Tiles are stored column by column. The red one has index 3, which with three rows is column
    // 1, row 0, and so the second pixel of the image.
    const std::string grid = BlkHeaderBytes(1, 2, 3) + TableEntry(0, 1, 1) + TableEntry(0, 1, 1) + TableEntry(0, 1, 1) +
                             TableEntry(0, 1, 1) + TableEntry(0, 1, 1) + TableEntry(0, 1, 1) + U16(0) + U16(0) +
                             U16(0) + U16(0xF800) + U16(0) + U16(0);
    EXPECT_EQ(Decode(Compose, grid), (CobImage{2, 3, {kBlack, kRed, kBlack, kBlack, kBlack, kBlack}}));
}

TEST(SpriteFrames, DamagedFilesSayWhatIsWrong)
{
    const auto s16 = CobImageCodec::DecodeS16Frame;
    const auto spr = CobImageCodec::DecodeSprFrame;
    // 14 is directly after the header and this one entry, where the data of a file with one frame
    // begins.
    const std::string entry = TableEntry(14, 1, 1);
    // The order of the checks shows in the messages, so a case has to pass the earlier ones to
    // reach its own. The C16 frame of 65535 x 2049 gets 9000 bytes for that reason: its line
    // offsets alone take 4 × 2048 = 8192, and with too few it would be refused for its length
    // instead of its size.
    const struct
    {
        Decoder decoder;
        // Some sizes are chosen to overflow: 65535 x 65535 pixels of two bytes are 8589672450
        // bytes, more than 32 bits hold, and offset 0xFFFFFFFF plus one pixel wraps round as well.
        // In the C16 runs, 5 and 4 both mean two pixels, one too many for a width of 1. The
        // complete line of 3 + 2 pixels leaves one of 6 unfilled.
        std::string file;
        int index;
        // The pair of black BLK pictures is refused for its sum. 11585 x 11585 is 134212225
        // pixels, just under 2^27 = 134217728, and the 100 x 100 of the first picture carry the
        // total over it. Swapping in a smaller second picture would no longer test that.
        const char* error;
    } cases[] = {
        {s16, U32(0) + U8(1), 0, "S16 file too small for header"},
        {s16, kS16, 2, "S16 frame index out of range"},
        {s16, kS16, -1, "S16 frame index out of range"},
        {s16, U32(2) + U16(1) + entry, 0, "Unsupported S16 type flag: 2"},
        {s16, U32(0) + U16(2) + entry, 1, "S16 frame table truncated"},
        {s16, U32(0) + U16(1) + TableEntry(14, 65535, 65535) + U16(0), 0, "S16 pixel data extends past EOF"},
        {s16, U32(0) + U16(1) + TableEntry(0xFFFFFFFF, 1, 1), 0, "S16 pixel data extends past EOF"},
        {s16, U32(1) + U16(1) + TableEntry(14, 0, 5), 0, ""},
        {spr, U16(0) + U8(0), 0, "SPR file too small for frame count"},
        {spr, U32(1), 0, "SPR frame table truncated"},
        {spr, U32(0), 0, "SPR frame index out of range"},
        {spr, kSpr, 2, "SPR frame index out of range"},
        {spr, kSpr, -1, "SPR frame index out of range"},
        {spr, kSpr.substr(0, kSpr.size() - 1), 1, "SPR pixel data extends past EOF"},
        {spr, U16(1) + TableEntry(10, 0, 5), 0, "SPR frame has no pixels"},
        {DecodeC16Frame, C16(1, 1, ""), -1, "Negative C16 frame index"},
        {DecodeC16Frame, U32(2), 0, "C16 file too small"},
        {DecodeC16Frame, U32(1) + U16(1) + entry, 0, "Not a C16 file (compressed flag missing in typeFlag)"},
        {DecodeC16Frame, C16(1, 1, ""), 1, "C16 frame index out of range"},
        {DecodeC16Frame, U32(2) + U16(1) + U32(0), 0, "C16 frame header truncated"},
        {DecodeC16Frame, U32(2) + U16(2) + TableEntry(0, 1, 9), 1, "C16 line offset table truncated"},
        {DecodeC16Frame, C16(1, 1, ""), 0, "C16 frame data extends past EOF"},
        {DecodeC16Frame, C16(65535, 2049, std::string(9000, '\0')), 0, "C16 frame is too large to show"},
        {DecodeC16Frame, C16(1, 1, U16(2)), 0, "C16 RLE stream extends past EOF"},
        {DecodeC16Frame, C16(1, 1, U16(5)), 0, "C16 pixel run overflows scanline width"},
        {DecodeC16Frame, C16(1, 1, U16(4)), 0, "C16 transparent run overflows scanline width"},
        {DecodeC16Frame, C16(5, 1, U16(5) + U16(1)), 0, "C16 pixel run extends past EOF"},
        {DecodeC16Frame, C16(6, 1, kC16Line), 0, "C16 scanline 0 filled 5 of 6 pixels"},
        {DecodeS32Frame, U32(4), 0, "S32 file too small for header"},
        {DecodeS32Frame, kS16, 0, "Not an S32 file (32-bit flag missing in typeFlag)"},
        {DecodeS32Frame, kS32, 2, "S32 frame index out of range"},
        {DecodeS32Frame, U32(4) + U16(2) + entry, 0, "S32 frame table truncated"},
        {DecodeS32Frame, U32(4) + U16(1) + entry, 0, "S32 PNG data extends past EOF"},
        {DecodeS32Frame, kS32.substr(0, kS32.size() - 1), 1, "S32 frame failed to decode as PNG"},
        {DecodeS32Frame, U32(4) + U16(1) + entry + kHugePng, 0, "S32 frame failed to decode as PNG"},
        {DecodeS32Frame, U32(4) + U16(1) + entry + kShortPng, 0, "S32 frame failed to decode as PNG"},
        {Compose, U32(1), 0, "BLK file too small for header"},
        {Compose, BlkHeaderBytes(1, 0, 3), 0, "BLK has zero tiles"},
        {Compose, U32(1) + U16(3) + U16(2) + U16(5), 0, "BLK numTiles (5) doesn't match tilesWide*tilesTall (6)"},
        {Compose, BlkHeaderBytes(1, 1, 1), 0, "BLK tile header truncated"},
        {Compose, BlkHeaderBytes(1, 1, 1) + TableEntry(0, 0, 1), 0, "BLK first tile has zero dimension"},
        {Compose, BlkHeaderBytes(1, 200, 200) + TableEntry(0, 128, 128), 0, "BLK is too large to show as one image"},
        {Compose, kBlk.substr(0, kBlk.size() - 1), 0, "BLK tile pixels extend past EOF"},
        {Compose, BlkOf(BlackPng(100, 100), BlackPng(11585, 11585)), 0, "BLK tile failed to decode as PNG"},
        {Compose, kPngBlk.substr(0, kPngBlk.size() - 1), 0, "BLK tile failed to decode as PNG"},
        {DecodeBlkRawTile, kBlk, 2, "BLK tile index out of range"},
        {DecodeBlkRawTile, kBlk, -1, "BLK tile index out of range"},
        {DecodeBlkRawTile, kBlk.substr(0, kBlk.size() - 1), 1, "BLK tile pixel data extends past EOF"},
        {DecodeBlkRawTile, BlkHeaderBytes(4, 1, 1) + TableEntry(18, 1, 1), 0, "BLK tile PNG data extends past EOF"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(DecodeError(c.decoder, c.file, c.index), c.error);
}

TEST(SpriteFrames, AnyBytesAreReadWithoutHarm)
{
    // The seeds are valid files, so that mutations get past the header checks and reach the pixel
    // code.
    ReadMutations({kS16, kSpr, kLongCountSpr, C16(5, 2, kC16Line + kC16Line), kS32, kBlk, kPngBlk},
                  [](std::string_view file) {
                      // Every decoder gets every file, also those of the other formats, and has to
                      // refuse or read them without relying on the type.
                      for (Decoder decoder : {CobImageCodec::DecodeS16Frame, CobImageCodec::DecodeSprFrame,
                                              DecodeC16Frame, DecodeS32Frame, DecodeBlkRawTile})
                      {
                          for (int index : {0, 1}) {
                              CobImage picture;
                              wxString error;
                              const bool isRead = decoder(FileUtil::AsBytes(file), index, picture, error);
                              // A refusal is fine and says nothing about the picture; only a
                              // reported success must come with as many pixels as the size asks
                              // for.
                              EXPECT_TRUE(!isRead || picture.IsWhole());
                          }
                      }
                      CobImage picture;
                      wxString error;
                      // Called outside the loops because it takes no index and would only repeat
                      // the same work.
                      const bool isRead = ComposeBlkImage(FileUtil::AsBytes(file), picture, error);
                      EXPECT_TRUE(!isRead || picture.IsWhole());
                  });
}
