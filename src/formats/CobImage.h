#pragma once

#include <cstdint>
#include <vector>

/// The most pixels that are decoded from a file in which a picture can be larger than its data.
inline constexpr std::uint64_t kMaxDecodedPixels = 0x8000000;

/// One pixel as pictures hold it. In memory its bytes are red, green, blue, alpha.
constexpr std::uint32_t PackPixel(std::uint32_t red, std::uint32_t green, std::uint32_t blue, std::uint32_t alpha = 255)
{
    return alpha << 24 | blue << 16 | green << 8 | red;
}

/// A decoded picture: one word a pixel, top row first, 0 where it is transparent.
struct CobImage
{
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::vector<std::uint32_t> pixels;

    bool IsEmpty() const { return width == 0 || height == 0 || pixels.empty(); }

    /// Whether there are as many pixels as the size says.
    bool IsWhole() const
    {
        return width >= 0 && height >= 0 && pixels.size() == static_cast<std::uint64_t>(width) * height;
    }

    bool operator==(const CobImage&) const = default;
};
