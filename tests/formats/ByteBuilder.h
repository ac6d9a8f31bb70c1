#pragma once

#include "core/FileUtil.h"

#include <string>
#include <string_view>

/// Puts the bytes of a small file together: `Build(U16(1), "name", U32(7))`.
inline std::string U8(unsigned value)
{
    return std::string(1, static_cast<char>(value));
}

inline std::string U16(unsigned value)
{
    return U8(value) + U8(value >> 8);
}

inline std::string U32(std::uint32_t value)
{
    return U16(value) + U16(value >> 16);
}

/// A text and the zero byte that ends it.
inline std::string Z(std::string_view text)
{
    return std::string(text) + '\0';
}
