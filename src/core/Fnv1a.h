#pragma once

#include <cstdint>
#include <string_view>

/// The 64-bit FNV-1a hash: quick, and no match for anyone who wants two texts to have the same.
class Fnv1a
{
public:
    constexpr void Add(char byte) { m_value = (m_value ^ static_cast<unsigned char>(byte)) * 1099511628211U; }
    constexpr void Add(std::string_view bytes)
    {
        for (const char byte : bytes)
            Add(byte);
    }

    constexpr std::uint64_t Value() const { return m_value; }

private:
    std::uint64_t m_value = 14695981039346656037U;
};
