#pragma once

#include "formats/ChunkData.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The container in which the newer games ship their agents: named chunks, one after another, each stored as it is or
/// compressed. What the chunks hold is of no concern here.
namespace PrayFormat {

/// What such a file begins with.
inline constexpr std::string_view kSignature = "PRAY";

/// Four characters that tell what a chunk holds, such as "AGNT" or "FILE".
using ChunkType = std::array<char, 4>;

/// The longest chunk name that a file can hold, in bytes.
inline constexpr std::size_t kMaxNameLength = 127;

struct PrayChunk
{
    ChunkType type{};
    std::string name; ///< game text
    ChunkData data;
    bool compressed = false; ///< whether the file stores the chunk compressed
};

constexpr std::string_view TypeText(const ChunkType& type)
{
    return {type.data(), type.size()};
}

/// Splits a whole file into its chunks. When it fails, the chunks are of no use.
bool ReadBytes(std::span<const std::uint8_t> bytes, std::vector<PrayChunk>& chunks, wxString& error);

/// Puts the chunks together into a whole file. Zero bytes in their names are left out, as a name ends at the first one.
/// Refuses what `ReadBytes` would refuse.
bool WriteBytes(std::span<const PrayChunk> chunks, std::vector<std::uint8_t>& bytes, wxString& error);

/// Leaves uncompressed what would be too large to be read again if it were compressed.
void KeepReadable(std::span<PrayChunk> chunks);

/// Replaces the file at `path` with one that holds the chunks, or leaves it as it was.
bool WriteFile(const wxString& path, std::span<const PrayChunk> chunks, wxString& error);

bool Compress(std::span<const std::uint8_t> input, std::vector<std::uint8_t>& output, wxString& error);

} // namespace PrayFormat
