#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace PrayFormat {

/// What an agent chunk holds: named numbers and named texts, both in game text and in the order of the file. A name may
/// occur more than once; the games read the first.
struct PrayTagBlock
{
    using IntTag = std::pair<std::string, std::uint32_t>;
    using StringTag = std::pair<std::string, std::string>;

    std::vector<IntTag> ints;
    std::vector<StringTag> strings;

    /// The first tag of that name, or null.
    const std::uint32_t* FindInt(std::string_view name) const;
    const std::string* FindString(std::string_view name) const;

    /// Changes the first tag of that name, or adds one at the end.
    void SetInt(std::string_view name, std::uint32_t value);
    void SetString(std::string_view name, std::string_view value);
};

/// The most tags that are read from one file. Empty ones compress so well that a small file could fill the memory.
inline constexpr std::size_t kMaxTags = 1'000'000;

/// Reads a chunk's contents. Bytes after the last tag are ignored. All chunks of a file share `tagsLeft`, which begins
/// as `kMaxTags`.
bool ParseTagBlock(std::span<const std::uint8_t> bytes, PrayTagBlock& block, std::size_t& tagsLeft, wxString& error);

/// The same for a single chunk.
bool ParseTagBlock(std::span<const std::uint8_t> bytes, PrayTagBlock& block, wxString& error);

std::vector<std::uint8_t> SerializeTagBlock(const PrayTagBlock& block);

} // namespace PrayFormat
