#pragma once

#include "formats/CobImage.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

/// 256 colours of three bytes: red, green, blue.
using C1Palette = std::array<std::uint8_t, 768>;

/// The colours of Creatures 1 pictures.
struct C1PaletteInUse
{
    C1Palette colours{};
    bool isGreyRamp = false; ///< the game's palette file is missing or damaged, so pictures show in shades of grey
};

/// The Creatures 1 palette, read from the game data on first use. Safe to call from any thread.
const C1PaletteInUse& LoadPaletteOnce();

/// The palette that a file of the game data holds, or the grey ramp when the file isn't one.
C1PaletteInUse ParseC1Palette(std::span<const std::uint8_t> file);

/// The pictures of object files: palette indices in Creatures 1, 16-bit colours in Creatures 2. All rows run from the
/// top down.
namespace CobImageCodec {

/// False, with an empty picture, for a size of zero or fewer indices than the size asks for.
bool DecodeC1Picture(std::span<const std::uint8_t> indices, int width, int height, const C1Palette& palette,
                     CobImage& picture);

/// Gives each pixel the index of the nearest colour, and 0 where it is more than half transparent.
/// False, without indices, when the picture is empty or has too few or too many pixels.
bool EncodeC1Picture(const CobImage& picture, const C1Palette& palette, std::vector<std::uint8_t>& indices);

/// The rows in reverse order: Creatures 1 files begin with the bottom one. `indices` holds whole rows.
std::vector<std::uint8_t> FlipIndexedRows(std::span<const std::uint8_t> indices, std::size_t rowLength);

/// False, with an empty picture, for a size of zero or less data than the size asks for.
bool DecodeC2Picture(std::span<const std::uint8_t> data, int width, int height, CobImage& picture);

/// The 16-bit word of a pixel, 0 where it is more than half transparent.
std::uint16_t EncodeC2Pixel(std::uint32_t pixel);

/// What a word of zero stands for: in sprites nothing, in backgrounds and compressed sprites black.
enum class ZeroWord
{
    Transparent,
    Black,
};

/// Turns 16-bit colours into as many pixels as `pixels` has room for; `data` holds two bytes for each. A colour has
/// five bits, green has six in the `rgb565` layout.
void Decode16BitPixels(std::span<const std::uint8_t> data, bool rgb565, ZeroWord zero, std::span<std::uint32_t> pixels);

} // namespace CobImageCodec
