#include "ByteBuilder.h"
#include "formats/CobImageCodec.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

using Bytes = std::vector<std::uint8_t>;

/// A palette whose colours all differ.
C1Palette DistinctPalette()
{
    C1Palette palette{};
    for (std::size_t i = 0; i < 256; ++i) {
        palette[3 * i] = static_cast<std::uint8_t>(i);
        palette[3 * i + 1] = static_cast<std::uint8_t>(255 - i);
    }
    return palette;
}

} // namespace

TEST(C1Palette, WidensTheSixBitColoursOfTheFile)
{
    Bytes file(768);
    file[0] = 32;
    file[1] = 0xFF;
    file[2] = 0x40;
    const C1PaletteInUse palette = ParseC1Palette(file);
    EXPECT_FALSE(palette.isGreyRamp);
    EXPECT_EQ(palette.colours[0], 130);
    EXPECT_EQ(palette.colours[1], 255);
    EXPECT_EQ(palette.colours[2], 0);
}

TEST(C1Palette, IsAGreyRampForAFileOfAnotherSize)
{
    for (std::size_t size : {0, 767, 769}) {
        const C1PaletteInUse palette = ParseC1Palette(Bytes(size, 9));
        EXPECT_TRUE(palette.isGreyRamp);
        EXPECT_EQ(palette.colours[3 * 200 + 2], 200);
    }
}

TEST(CobImageCodec, C1IndicesSurviveDecodingAndEncoding)
{
    Bytes indices(256);
    std::iota(indices.begin(), indices.end(), std::uint8_t{0});
    CobImage picture;
    ASSERT_TRUE(CobImageCodec::DecodeC1Picture(indices, 64, 4, DistinctPalette(), picture));
    EXPECT_EQ(picture.pixels[0], PackPixel(0, 255, 0));
    Bytes encoded;
    ASSERT_TRUE(CobImageCodec::EncodeC1Picture(picture, DistinctPalette(), encoded));
    EXPECT_EQ(encoded, indices);
}

TEST(CobImageCodec, C1EncodingTakesTheFirstOfTheNearestColours)
{
    C1Palette palette;
    palette.fill(200);
    for (std::size_t component : {0, 1, 2}) {
        palette[3 * 5 + component] = 10;
        palette[3 * 9 + component] = 14;
    }
    const CobImage picture{3, 1, {PackPixel(12, 12, 12), PackPixel(12, 12, 12, 128), PackPixel(12, 12, 12, 127)}};
    Bytes indices;
    ASSERT_TRUE(CobImageCodec::EncodeC1Picture(picture, palette, indices));
    EXPECT_EQ(indices, (Bytes{5, 5, 0}));
}

TEST(CobImageCodec, RefusesPicturesWithoutTheirPixels)
{
    CobImage picture{1, 1, {7}};
    EXPECT_FALSE(CobImageCodec::DecodeC1Picture(Bytes(5), 2, 3, {}, picture));
    EXPECT_EQ(picture, CobImage());
    EXPECT_FALSE(CobImageCodec::DecodeC2Picture(Bytes(11), 2, 3, picture));
    EXPECT_FALSE(CobImageCodec::DecodeC2Picture(Bytes(8), -1, -1, picture));
    Bytes indices = {1};
    EXPECT_FALSE(CobImageCodec::EncodeC1Picture({2, 2, {1, 2, 3}}, {}, indices));
    EXPECT_TRUE(indices.empty());
}

TEST(CobImageCodec, EveryC2ColourSurvivesDecodingAndEncoding)
{
    std::string words;
    for (unsigned word = 0; word < 65536; ++word)
        words += U16(word);
    CobImage picture;
    ASSERT_TRUE(CobImageCodec::DecodeC2Picture(FileUtil::AsBytes(words), 256, 256, picture));
    for (unsigned word = 0; word < 65536; ++word)
        ASSERT_EQ(CobImageCodec::EncodeC2Pixel(picture.pixels[word]), word);

    EXPECT_EQ(picture.pixels[0], 0u);
    EXPECT_EQ(picture.pixels[0x0001], PackPixel(0, 0, 8));
    EXPECT_EQ(picture.pixels[0xF800], PackPixel(255, 0, 0));
    EXPECT_EQ(picture.pixels[0x07E0], PackPixel(0, 255, 0));
    EXPECT_EQ(picture.pixels[0xFFFF], PackPixel(255, 255, 255));
}

TEST(CobImageCodec, C2BlackIsNotTransparent)
{
    EXPECT_EQ(CobImageCodec::EncodeC2Pixel(PackPixel(0, 0, 0)), 1);
    EXPECT_EQ(CobImageCodec::EncodeC2Pixel(PackPixel(255, 255, 255, 127)), 0);
}
