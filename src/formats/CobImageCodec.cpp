#include "formats/CobImageCodec.h"

#include "core/DataDirectoryManager.h"
#include "core/FileUtil.h"

#include <algorithm>
#include <limits>

namespace {

/// Finds the nearest colours of a palette. Photographs have millions of pixels, so the colours are laid out for the
/// processor to compare many at once.
class ColourFinder
{
public:
    explicit ColourFinder(const C1Palette& palette)
    {
        for (std::size_t i = 0; i < palette.size(); ++i)
            m_colours[i % 3][i / 3] = palette[i];
    }

    /// The first of equally near ones.
    std::uint8_t Find(std::uint32_t pixel) const
    {
        std::uint32_t nearest = std::numeric_limits<std::uint32_t>::max();
        for (std::uint32_t i = 0; i < 256; ++i) {
            std::uint32_t distance = 0;
            for (int channel = 0; channel < 3; ++channel) {
                const int difference = static_cast<int>(pixel >> 8 * channel & 0xFF) - m_colours[channel][i];
                distance += static_cast<std::uint32_t>(difference * difference);
            }
            nearest = std::min(nearest, distance << 8 | i);
        }
        return static_cast<std::uint8_t>(nearest);
    }

private:
    std::array<std::array<int, 256>, 3> m_colours;
};

std::uint32_t Widen5(std::uint32_t colour)
{
    return colour << 3 | colour >> 2;
}

std::uint32_t Widen6(std::uint32_t colour)
{
    return colour << 2 | colour >> 4;
}

} // namespace

const C1PaletteInUse& LoadPaletteOnce()
{
    static const C1PaletteInUse palette = [] {
        std::vector<std::uint8_t> file;
        wxString error;
        FileUtil::ReadFile(DataDirectoryManager::FindDataFile(GameVersion::Creatures1, "c1_palette.dta"), file, error);
        return ParseC1Palette(file);
    }();
    return palette;
}

C1PaletteInUse ParseC1Palette(std::span<const std::uint8_t> file)
{
    C1PaletteInUse palette;
    if (file.size() == palette.colours.size()) {
        std::ranges::transform(file, palette.colours.begin(),
                               [](std::uint8_t colour) { return static_cast<std::uint8_t>(Widen6(colour & 0x3F)); });
        return palette;
    }
    palette.isGreyRamp = true;
    for (std::size_t i = 0; i < palette.colours.size(); ++i)
        palette.colours[i] = static_cast<std::uint8_t>(i / 3);
    return palette;
}

bool CobImageCodec::DecodeC1Picture(std::span<const std::uint8_t> indices, int width, int height,
                                    const C1Palette& palette, CobImage& picture)
{
    picture = {};
    if (width <= 0 || height <= 0 || indices.size() < static_cast<std::uint64_t>(width) * height)
        return false;

    picture.width = width;
    picture.height = height;
    picture.pixels.resize(static_cast<std::size_t>(width) * height);
    std::ranges::transform(indices.first(picture.pixels.size()), picture.pixels.begin(), [&](std::uint8_t i) {
        return PackPixel(palette[3 * i], palette[3 * i + 1], palette[3 * i + 2]);
    });
    return true;
}

bool CobImageCodec::EncodeC1Picture(const CobImage& picture, const C1Palette& palette,
                                    std::vector<std::uint8_t>& indices)
{
    indices.clear();
    if (picture.IsEmpty() || !picture.IsWhole())
        return false;

    const ColourFinder colours(palette);
    indices.resize(picture.pixels.size());
    std::ranges::transform(picture.pixels, indices.begin(), [&](std::uint32_t pixel) {
        return pixel >> 24 < 128 ? std::uint8_t{0} : colours.Find(pixel);
    });
    return true;
}

std::vector<std::uint8_t> CobImageCodec::FlipIndexedRows(std::span<const std::uint8_t> indices, std::size_t rowLength)
{
    std::vector<std::uint8_t> flipped;
    flipped.reserve(indices.size());
    for (std::size_t end = indices.size(); end > 0; end -= rowLength) {
        const auto row = indices.subspan(end - rowLength, rowLength);
        flipped.insert(flipped.end(), row.begin(), row.end());
    }
    return flipped;
}

bool CobImageCodec::DecodeC2Picture(std::span<const std::uint8_t> data, int width, int height, CobImage& picture)
{
    picture = {};
    if (width <= 0 || height <= 0 || data.size() / 2 < static_cast<std::uint64_t>(width) * height)
        return false;

    picture.width = width;
    picture.height = height;
    picture.pixels.resize(static_cast<std::size_t>(width) * height);
    Decode16BitPixels(data, true, ZeroWord::Transparent, picture.pixels);
    return true;
}

std::uint16_t CobImageCodec::EncodeC2Pixel(std::uint32_t pixel)
{
    if (pixel >> 24 < 128)
        return 0;
    const std::uint32_t red = pixel >> 3 & 0x1F;
    const std::uint32_t green = pixel >> 10 & 0x3F;
    const std::uint32_t blue = pixel >> 19 & 0x1F;
    // Black would be the transparent colour, so it becomes the darkest blue.
    return static_cast<std::uint16_t>(std::max(red << 11 | green << 5 | blue, 1u));
}

void CobImageCodec::Decode16BitPixels(std::span<const std::uint8_t> data, bool rgb565, ZeroWord zero,
                                      std::span<std::uint32_t> pixels)
{
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const std::uint32_t word = data[2 * i] | data[2 * i + 1] << 8;
        const std::uint32_t red = Widen5(rgb565 ? word >> 11 : word >> 10 & 0x1F);
        const std::uint32_t green = rgb565 ? Widen6(word >> 5 & 0x3F) : Widen5(word >> 5 & 0x1F);
        const std::uint32_t alpha = word == 0 && zero == ZeroWord::Transparent ? 0 : 255;
        pixels[i] = PackPixel(red, green, Widen5(word & 0x1F), alpha);
    }
}
