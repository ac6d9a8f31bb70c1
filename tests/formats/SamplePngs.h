#pragma once

#include "ByteBuilder.h"

#include <zlib.h>

#include <string>

/// Small PNG pictures, byte for byte.

/// 3 x 1: opaque red, half transparent green, fully transparent blue.
inline const std::string
    kColourPng("\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x00\x03\x00\x00\x00\x01"
               "\x08\x06\x00\x00\x00\x1B\xE0\x14\xB4\x00\x00\x00\x11\x49\x44\x41\x54\x78\xDA\x63\xF8\xCF\xC0\xF0"
               "\x1F\x08\x1B\x40\x14\x00\x20\x6F\x04\x7D\x40\x70\xF8\x2E\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42"
               "\x60\x82",
               74);

/// 2 x 2, one bit a pixel, without transparency: black and white, then white and black.
inline const std::string
    kGreyPng("\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x00\x02\x00\x00\x00\x02"
             "\x01\x00\x00\x00\x00\x5A\xCD\x30\x89\x00\x00\x00\x0C\x49\x44\x41\x54\x78\xDA\x63\x70\x60\x68\x00"
             "\x00\x01\x44\x00\xC1\x04\x87\xCF\xFA\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42\x60\x82",
             69);

/// Claims 26000 x 26000 pixels.
inline const std::string
    kHugePng("\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x65\x90\x00\x00\x65\x90"
             "\x01\x00\x00\x00\x00\x37\x30\x86\x2D\x00\x00\x00\x0C\x49\x44\x41\x54\x78\xDA\x63\x60\xA0\x3D\x00"
             "\x00\x00\x64\x00\x01\xB8\x99\xEF\x99\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42\x60\x82",
             69);

/// Claims 11000 x 11000 pixels, far more than its data could hold.
inline const std::string
    kShortPng("\x89\x50\x4E\x47\x0D\x0A\x1A\x0A\x00\x00\x00\x0D\x49\x48\x44\x52\x00\x00\x2A\xF8\x00\x00\x2A\xF8"
              "\x08\x06\x00\x00\x00\xCE\x2F\x9A\x8A\x00\x00\x00\x0C\x49\x44\x41\x54\x78\xDA\x63\x60\xA0\x3D\x00"
              "\x00\x00\x64\x00\x01\xB8\x99\xEF\x99\x00\x00\x00\x00\x49\x45\x4E\x44\xAE\x42\x60\x82",
              69);

/// A black picture of one bit a pixel. Its file is a thousand times smaller than that.
inline std::string BlackPng(std::uint32_t width, std::uint32_t height)
{
    const auto bigEndian = [](std::uint32_t value) {
        return U8(value >> 24) + U8(value >> 16) + U8(value >> 8) + U8(value);
    };
    const auto chunk = [&](const std::string& data) { // its type is the first four bytes
        const auto sum = crc32(0, reinterpret_cast<const Bytef*>(data.data()), static_cast<uInt>(data.size()));
        return bigEndian(static_cast<std::uint32_t>(data.size() - 4)) + data +
               bigEndian(static_cast<std::uint32_t>(sum));
    };
    const std::string rows(std::size_t{height} * (1 + (width + 7) / 8), '\0');
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()), rows.size());
    packed.resize(size);
    return "\x89PNG\r\n\x1A\n" + chunk("IHDR" + bigEndian(width) + bigEndian(height) + U8(1) + std::string(4, '\0')) +
           chunk("IDAT" + packed) + chunk("IEND");
}
