#pragma once

#include <wx/string.h>

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The container in which the newer games ship their agents: named chunks, one after another, each stored as it is or
/// compressed. What the chunks hold is of no concern here.
namespace PrayFormat {

/// Four characters that tell what a chunk holds, such as "AGNT" or "FILE".
using ChunkType = std::array<char, 4>;

/// The longest chunk name that a file can hold, in bytes.
inline constexpr std::size_t kMaxNameLength = 127;

struct PrayChunk
{
    ChunkType type{};
    std::string name; ///< game text
    std::vector<std::uint8_t> data;
    bool compressed = false; ///< whether the file stores the chunk compressed

    /// `data` compressed, as it was read, so that it can be written back unchanged. Whoever changes `data` empties it.
    std::vector<std::uint8_t> compressedData;
};

/// A chunk to be written whose bytes lie elsewhere, so that saving a document doesn't copy it first.
struct PrayChunkView
{
    PrayChunkView(const ChunkType& type, std::string_view name, std::span<const std::uint8_t> data, bool compressed,
                  std::span<const std::uint8_t> compressedData)
        : type(type), name(name), data(data), compressed(compressed), compressedData(compressedData)
    {}
    PrayChunkView(const PrayChunk& chunk)
        : PrayChunkView(chunk.type, chunk.name, chunk.data, chunk.compressed, chunk.compressedData)
    {}

    ChunkType type;
    std::string_view name;
    std::span<const std::uint8_t> data;
    bool compressed;
    std::span<const std::uint8_t> compressedData;
};

constexpr std::string_view TypeText(const ChunkType& type)
{
    return {type.data(), type.size()};
}

/// Splits a whole file into its chunks. When it fails, the chunks are of no use.
bool ReadBytes(std::span<const std::uint8_t> bytes, std::vector<PrayChunk>& chunks, wxString& error);

/// Puts the chunks together to a whole file. Zero bytes in their names are left out, as a name ends at the first one.
bool WriteBytes(std::span<const PrayChunkView> chunks, std::vector<std::uint8_t>& bytes, wxString& error);
bool WriteBytes(std::span<const PrayChunk> chunks, std::vector<std::uint8_t>& bytes, wxString& error);

/// Replaces the file at `path` by one that holds the chunks, or leaves it as it was.
bool WriteFile(const wxString& path, std::span<const PrayChunk> chunks, wxString& error);

bool Compress(std::span<const std::uint8_t> input, std::vector<std::uint8_t>& output, wxString& error);

} // namespace PrayFormat
