#include "cobeditor/PictureFiles.h"

#include "core/FileUtil.h"
#include "formats/ByteBuilder.h"
#include "formats/CobImageCodec.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

const CobImage kPicture = {
    2, 2, {PackPixel(255, 0, 0), PackPixel(1, 2, 3, 0), PackPixel(0, 0, 255), PackPixel(9, 9, 9)}};

/// A red pixel beside a transparent one that has a colour of its own.
const std::string kGif = "GIF89a" + U16(2) + U16(1) + U8(0x80) + U16(0) + "\xFF" + U16(0) + U16(0) + "\xFF" +
                         "!\xF9\x04\x01" + U16(0) + U8(1) + U8(0) + "," + U32(0) + U16(2) + U16(1) + U8(0) + U8(2) +
                         U8(2) + "\x44\x0A" + U8(0) + ";";

/// Sprites of one pixel each: the first black, the second white.
const std::string kS16 = U32(1) + U16(2) + U32(22) + U16(1) + U16(1) + U32(24) + U16(1) + U16(1) + U16(1) + U16(0xFFFF);

/// Takes the second frame, and remembers what it was asked.
struct SecondFrame
{
    std::vector<wxString>* questions;

    std::optional<int> operator()(const wxString& title, std::span<const CobImageCodec::SpriteFrameInfo> frames) const
    {
        questions->push_back(wxString::Format("%s: %zu", title, frames.size()));
        return 1;
    }
};

std::optional<int> Cancel(const wxString&, std::span<const CobImageCodec::SpriteFrameInfo>)
{
    return std::nullopt;
}

wxString PathOf(const std::filesystem::path& path)
{
    return FileUtil::FromNativePath(path);
}

} // namespace

TEST(PictureFiles, TakeAFrameOfASprite)
{
    const TemporaryFolder folder;
    std::vector<wxString> questions;
    CobImage picture;
    wxString error;
    ASSERT_TRUE(ImportPicture(PathOf(folder.Write("a.S16", kS16)), SecondFrame{&questions}, picture, error)) << error;
    EXPECT_EQ(picture, (CobImage{1, 1, {PackPixel(255, 255, 255)}}));

    const std::string spr = U16(1) + U32(10) + U16(1) + U16(1) + U8(0);
    ASSERT_TRUE(ImportPicture(PathOf(folder.Write("a.Spr", spr)), Cancel, picture, error)) << error;
    EXPECT_EQ(picture, (CobImage{1, 1, {PackPixel(0, 0, 0)}}));
    EXPECT_EQ(questions, std::vector<wxString>{"Select S16 Frame: 2"});
}

TEST(PictureFiles, KeepTransparentPixelsOfAGif)
{
    const TemporaryFolder folder;
    CobImage picture;
    wxString error;
    ASSERT_TRUE(ImportPicture(PathOf(folder.Write("a.gif", kGif)), Cancel, picture, error)) << error;
    ASSERT_EQ(picture.pixels.size(), 2u);
    EXPECT_EQ(picture.pixels[0], PackPixel(255, 0, 0));
    EXPECT_EQ(picture.pixels[1] >> 24, 0u);
}

TEST(PictureFiles, ComeBackAsTheyWereExported)
{
    const TemporaryFolder folder;
    wxString error;
    for (const char* name : {"a.png", "a.BMP"}) {
        const std::filesystem::path path = folder.Path() / name;
        ASSERT_TRUE(ExportPicture(PathOf(path), kPicture, error)) << error;
        const std::string file = folder.Read(name);
        EXPECT_EQ(file.substr(0, 2), name == std::string("a.png") ? "\x89P" : "BM");
        CobImage picture;
        ASSERT_TRUE(ImportPicture(PathOf(path), Cancel, picture, error)) << error;
        EXPECT_EQ(picture.pixels[0], kPicture.pixels[0]);
        EXPECT_EQ(picture.pixels[2], kPicture.pixels[2]);
        EXPECT_EQ(picture.pixels[1] >> 24, name == std::string("a.png") ? 0u : 255u);
    }
    EXPECT_FALSE(ExportPicture(PathOf(folder.Path() / "empty.png"), {}, error));
    EXPECT_EQ(error, "Failed to write image file");
}

TEST(PictureFiles, LeaveThePictureWhenTheImportFails)
{
    const TemporaryFolder folder;
    const struct
    {
        const char* name;
        std::string content;
        const char* error;
    } cases[] = {
        {"a.bmp", kS16, "Failed to load image: "},
        {"a.s16", kS16, "Import cancelled"},
        {"a.s16", U32(1) + U16(0), "S16 file has no frames"},
        {"a.spr", U32(0), "SPR file has no frames"},
        {"a.spr", U32(1), "SPR frame table truncated"},
        {"a.spr", U16(1) + U32(10) + U16(2) + U16(1) + U8(0), "SPR pixel data extends past EOF"},
    };
    for (const auto& test : cases) {
        CobImage picture = kPicture;
        wxString error;
        EXPECT_FALSE(ImportPicture(PathOf(folder.Write(test.name, test.content)), Cancel, picture, error));
        EXPECT_TRUE(error.StartsWith(test.error)) << error;
        EXPECT_EQ(picture, kPicture);
    }
}

TEST(PictureFiles, GoIntoTheColoursOfCreatures1)
{
    CobAgent agent;
    agent.c1PictureIndices = {7};
    SetPicture(agent, CobDocument::Version::C1, kPicture);
    ASSERT_EQ(agent.c1PictureIndices.size(), 4u);
    EXPECT_EQ(agent.c1PictureIndices[1], 0);
    SetPicture(agent, CobDocument::Version::C2, kPicture);
    EXPECT_TRUE(agent.c1PictureIndices.empty());
}
