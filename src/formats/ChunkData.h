#pragma once

#include <wx/string.h>

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

/// What a chunk of an agent file holds. The bytes are replaced as a whole or not at all, so their compressed form,
/// which is kept as it was read, can't be that of others. Copies share both.
class ChunkData
{
public:
    using Bytes = std::vector<std::uint8_t>;

    ChunkData() : ChunkData(Bytes()) {}
    ChunkData(Bytes bytes) : ChunkData(std::move(bytes), {}) {}
    ChunkData(std::initializer_list<std::uint8_t> bytes) : ChunkData(Bytes(bytes)) {}
    /// The bytes with the compressed form that a file has of them.
    ChunkData(Bytes bytes, Bytes compressed) : m_contents(new Contents{std::move(bytes), std::move(compressed)}) {}
    // Without moves, `m_contents` is never null.
    ChunkData(const ChunkData&) = default;
    ChunkData& operator=(const ChunkData&) = default;

    const Bytes& Get() const { return m_contents->bytes; }
    operator std::span<const std::uint8_t>() const { return Get(); }
    std::size_t size() const { return Get().size(); }
    bool empty() const { return Get().empty(); }
    bool operator==(const ChunkData& other) const { return m_contents == other.m_contents || Get() == other.Get(); }

    /// The compressed form, which is made only once for all copies. Null, with an error to show, when that fails.
    const Bytes* GetCompressed(wxString& error) const;

private:
    struct Contents
    {
        Bytes bytes;
        Bytes compressed; ///< empty until somebody needs it
    };

    std::shared_ptr<Contents> m_contents;
};
