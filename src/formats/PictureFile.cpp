#include "formats/PictureFile.h"

#include "core/FileUtil.h"
#include "formats/BlkImage.h"
#include "formats/Fail.h"
#include "formats/SpriteFrames.h"

#include <array>
#include <vector>

namespace {

using Bytes = std::span<const std::uint8_t>;

struct SpriteFormat
{
    const char* name;
    const char* detail; ///< stands before the size
    bool (*list)(Bytes data, std::vector<CobImageCodec::SpriteFrameInfo>& frames, wxString& error);
    bool (*decode)(Bytes data, int index, CobImage& picture, wxString& error);
};

/// By their kinds.
constexpr SpriteFormat kSprites[] = {
    {"C16", "", [](Bytes data, auto& frames, wxString& error) { return WalkC16Frames(data, frames, error); },
     DecodeC16Frame},
    {"S16", "", CobImageCodec::ReadS16FrameTable, CobImageCodec::DecodeS16Frame},
    {"S32", "32-bit RGBA, ", ReadS32FrameTable, DecodeS32Frame},
};

const SpriteFormat& FormatOf(PictureKind kind)
{
    return kSprites[static_cast<std::size_t>(kind)];
}

const char* Plural(std::size_t count)
{
    return count == 1 ? "" : "s";
}

bool ReadSprite(const SpriteFormat& format, Bytes data, PictureFileInfo& info, wxString& error)
{
    std::vector<CobImageCodec::SpriteFrameInfo> frames;
    if (!format.list(data, frames, error))
        return Fail(error, wxString(format.name) + " parse error: " + error);
    info.pictureCount = static_cast<int>(frames.size());
    info.summary = wxString::Format("%s  %zu frame%s  (%s%s)", format.name, frames.size(), Plural(frames.size()),
                                    format.detail, FileUtil::FormatByteSize(data.size()));
    return true;
}

bool ReadBackground(Bytes data, PictureFileInfo& info, wxString& error)
{
    constexpr std::size_t kHeaderSize = 10;
    constexpr std::size_t kTileSize = 8;
    BlkHeader header;
    bool isWhole = ReadBlkHeader(data, header, error);
    if (isWhole && data.size() < kHeaderSize + kTileSize * header.numTiles)
        isWhole = Fail(error, "BLK tile header truncated");
    if (!isWhole)
        return Fail(error, "BLK parse error: " + error);
    info.pictureCount = header.numTiles + 1;
    info.summary =
        wxString::Format("%s  %d x %d tiles  (composite + %d tile%s, %s)",
                         header.HasPngTiles() ? "BLK32 (32-bit RGBA)" : "BLK", header.tilesWide, header.tilesTall,
                         header.numTiles, Plural(header.numTiles), FileUtil::FormatByteSize(data.size()));
    return true;
}

} // namespace

std::optional<PictureKind> FindPictureKind(const wxString& extension)
{
    constexpr std::pair<const char*, PictureKind> kExtensions[] = {{"c16", PictureKind::C16},
                                                                   {"s16", PictureKind::S16},
                                                                   {"s32", PictureKind::S32},
                                                                   {"blk", PictureKind::Blk},
                                                                   {"blk32", PictureKind::Blk}};
    for (const auto& [known, kind] : kExtensions)
        if (extension.IsSameAs(known, false))
            return kind;
    return std::nullopt;
}

bool ReadPictureFile(PictureKind kind, Bytes data, PictureFileInfo& info, wxString& error)
{
    return kind == PictureKind::Blk ? ReadBackground(data, info, error) : ReadSprite(FormatOf(kind), data, info, error);
}

bool DecodePicture(PictureKind kind, Bytes data, int index, CobImage& picture, wxString& error)
{
    picture = {};
    if (kind != PictureKind::Blk)
        return FormatOf(kind).decode(data, index, picture, error);
    return index == 0 ? ComposeBlkImage(data, picture, error) : DecodeBlkRawTile(data, index - 1, picture, error);
}

wxString DescribePicture(PictureKind kind, int index, const CobImage& picture)
{
    const bool isTile = kind == PictureKind::Blk;
    if (isTile && index == 0)
        return wxString::Format("Composite (%d x %d)", picture.width, picture.height);
    return wxString::Format("%s %d  (%dx%d)", isTile ? "Tile" : "Frame", isTile ? index - 1 : index, picture.width,
                            picture.height);
}
