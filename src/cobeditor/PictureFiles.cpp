#include "cobeditor/PictureFiles.h"

#include "core/FileUtil.h"
#include "formats/CobImageCodec.h"
#include "formats/Fail.h"

#include <wx/filename.h>
#include <wx/image.h>
#include <wx/log.h>
#include <wx/mstream.h>

#include <utility>

namespace {

using Bytes = std::span<const std::uint8_t>;

struct SpriteFormat
{
    const char* name;
    bool (*list)(Bytes data, std::vector<CobImageCodec::SpriteFrameInfo>& frames, wxString& error);
    bool (*decode)(Bytes data, int index, CobImage& picture, wxString& error);
};

constexpr SpriteFormat kSpr = {"SPR", CobImageCodec::ReadSprFrameTable, CobImageCodec::DecodeSprFrame};
constexpr SpriteFormat kS16 = {"S16", CobImageCodec::ReadS16FrameTable, CobImageCodec::DecodeS16Frame};

bool ReadSprite(const SpriteFormat& format, Bytes data, const FrameChoice& choose, CobImage& picture, wxString& error)
{
    std::vector<CobImageCodec::SpriteFrameInfo> frames;
    if (!format.list(data, frames, error))
        return false;
    if (frames.empty())
        return Fail(error, wxString(format.name) + " file has no frames");
    const std::optional<int> frame =
        frames.size() == 1 ? 0 : choose(wxString::Format("Select %s Frame", format.name), frames);
    if (!frame)
        return Fail(error, "Import cancelled");
    return format.decode(data, *frame, picture, error);
}

/// Any kind of picture that wxWidgets can read.
bool ReadImage(Bytes data, CobImage& picture)
{
    const wxLogNull quiet; // The caller tells of failures.
    wxMemoryInputStream stream(data.data(), data.size());
    wxImage image;
    if (!image.LoadFile(stream) || !image.IsOk())
        return false;
    if (!image.HasAlpha() && image.HasMask())
        image.InitAlpha(); // A GIF's transparent pixels have a colour of their own otherwise.

    picture = {image.GetWidth(), image.GetHeight(), {}};
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height);
    const unsigned char* colour = image.GetData();
    const unsigned char* alpha = image.GetAlpha();
    for (std::uint32_t& pixel : picture.pixels) {
        pixel = PackPixel(colour[0], colour[1], colour[2], alpha ? *alpha++ : 255);
        colour += 3;
    }
    return true;
}

wxImage ToImage(const CobImage& picture)
{
    wxImage image(picture.width, picture.height, false);
    image.SetAlpha();
    unsigned char* colour = image.GetData();
    unsigned char* alpha = image.GetAlpha();
    for (const std::uint32_t pixel : picture.pixels) {
        for (int shift = 0; shift <= 16; shift += 8)
            *colour++ = static_cast<unsigned char>(pixel >> shift);
        *alpha++ = static_cast<unsigned char>(pixel >> 24);
    }
    return image;
}

} // namespace

bool ImportPicture(const wxString& path, const FrameChoice& choose, CobImage& picture, wxString& error)
{
    const wxString extension = wxFileName(path).GetExt().Lower();
    const bool isSpr = extension == "spr";
    const bool isSprite = isSpr || extension == "s16";
    CobImage read;
    const bool isRead = FileUtil::ReadWithinMemory(error, [&] {
        std::vector<std::uint8_t> data;
        if (!FileUtil::ReadFile(path, data, error))
            return false;
        return isSprite ? ReadSprite(isSpr ? kSpr : kS16, data, choose, read, error)
                        : ReadImage(data, read) || Fail(error, "Failed to load image: " + path);
    });
    if (isRead)
        picture = std::move(read);
    return isRead;
}

bool ExportPicture(const wxString& path, const CobImage& picture, wxString& error)
{
    const wxLogNull quiet; // The caller tells of failures.
    const bool isBmp = wxFileName(path).GetExt().Lower() == "bmp";
    wxMemoryOutputStream stream;
    if (picture.IsEmpty() || !picture.IsWhole() ||
        !ToImage(picture).SaveFile(stream, isBmp ? wxBITMAP_TYPE_BMP : wxBITMAP_TYPE_PNG))
        return Fail(error, "Failed to write image file");
    const auto* data = static_cast<const std::uint8_t*>(stream.GetOutputStreamBuffer()->GetBufferStart());
    return FileUtil::AtomicWrite(path, Bytes(data, stream.GetSize()), error);
}

void SetPicture(CobAgent& agent, CobDocument::Version version, CobImage picture)
{
    agent.picture = std::move(picture);
    agent.c1PictureIndices.clear();
    if (version == CobDocument::Version::C1)
        CobImageCodec::EncodeC1Picture(agent.picture, LoadPaletteOnce().colours, agent.c1PictureIndices);
}
