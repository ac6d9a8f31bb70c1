#include "formats/PictureFile.h"

#include "ByteBuilder.h"
#include "formats/HexDump.h"

#include <gtest/gtest.h>

namespace {

const std::string kPixel = U32(14) + U16(1) + U16(1) + U16(0x7C00);

/// What the user reads about a file: its summary, or what is wrong with it.
wxString Describe(const char* extension, const std::string& file)
{
    PictureFileInfo info;
    wxString error;
    const bool isRead = ReadPictureFile(*FindPictureKind(extension), FileUtil::AsBytes(file), info, error);
    return isRead ? wxString::Format("%d: ", info.pictureCount) + info.summary : error;
}

} // namespace

TEST(PictureFile, IsSummedUpInALine)
{
    const struct
    {
        const char* extension;
        std::string file;
        const char* text;
    } cases[] = {
        {"S16", U32(0) + U16(1) + kPixel, "1: S16  1 frame  (16 bytes)"},
        {"s16", U32(0) + U16(2) + kPixel, "S16 parse error: S16 frame table truncated"},
        {"c16", U32(2) + U16(0), "0: C16  0 frames  (6 bytes)"},
        {"c16", U32(1) + U16(0), "C16 parse error: Not a C16 file (compressed flag missing in typeFlag)"},
        {"s32", U32(4) + U16(0), "0: S32  0 frames  (32-bit RGBA, 6 bytes)"},
        {"s32", U32(0) + U16(0), "S32 parse error: Not an S32 file (32-bit flag missing in typeFlag)"},
        {"s32", U32(4) + U16(2) + kPixel, "S32 parse error: S32 frame table truncated"},
        {"blk", U32(0) + U16(2) + U16(1) + U16(2) + std::string(16, '\0'),
         "3: BLK  2 x 1 tiles  (composite + 2 tiles, 26 bytes)"},
        {"blk32", U32(4) + U16(1) + U16(1) + U16(1) + std::string(8, '\0'),
         "2: BLK32 (32-bit RGBA)  1 x 1 tiles  (composite + 1 tile, 18 bytes)"},
        {"blk", U32(0) + U16(2) + U16(1) + U16(2) + std::string(15, '\0'),
         "BLK parse error: BLK tile header truncated"},
    };
    for (const auto& [extension, file, text] : cases)
        EXPECT_EQ(Describe(extension, file), text);
    EXPECT_FALSE(FindPictureKind("png"));
}

TEST(PictureFile, NamesEachPictureAndItsSize)
{
    const std::string background =
        U32(0) + U16(1) + U16(2) + U16(2) + (U32(0) + U16(1) + U16(1)) + (U32(0) + U16(1) + U16(1)) + U16(0) + U16(1);
    const auto name = [](PictureKind kind, const std::string& file, int index) {
        CobImage picture;
        wxString error;
        DecodePicture(kind, FileUtil::AsBytes(file), index, picture, error);
        return DescribePicture(kind, index, picture);
    };
    EXPECT_EQ(name(PictureKind::Blk, background, 0), "Composite (1 x 2)");
    EXPECT_EQ(name(PictureKind::Blk, background, 2), "Tile 1  (1x1)");
    EXPECT_EQ(name(PictureKind::S16, U32(0) + U16(1) + kPixel, 0), "Frame 0  (1x1)");
    EXPECT_EQ(name(PictureKind::S16, U32(2) + U16(1) + kPixel, 0), "Frame 0  (0x0)");
}

TEST(HexDump, ShowsRowsOfBytesAndHowManyMoreThereAre)
{
    EXPECT_EQ(HexDump({}), "");
    EXPECT_EQ(HexDump(FileUtil::AsBytes("ab\x7F")), "00000000  61 62 7f " + wxString(' ', 40) + " |ab.|\n");
    const wxString dump = HexDump(std::vector<std::uint8_t>(1025, ' '));
    EXPECT_TRUE(dump.EndsWith("000003f0  20 20 20 20 20 20 20 20  20 20 20 20 20 20 20 20  |                |\n"
                              "... (1 byte more)\n"));
}
