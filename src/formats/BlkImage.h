#pragma once

#include "formats/CobImage.h"

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <vector>

/// The games' background files (BLK): a grid of tiles, stored column by column from the top left.
/// Tiles are counted from 0. On failure `error` says why and the picture is of no use.

struct BlkHeader
{
    std::uint32_t typeFlag = 0;
    std::uint16_t tilesWide = 0;
    std::uint16_t tilesTall = 0;
    std::uint16_t numTiles = 0;

    bool HasPngTiles() const { return typeFlag & 4; }
};

/// One tile of 16-bit colours.
struct BlkTile
{
    std::uint64_t offset = 0; ///< where its pixels begin in the file; they may lie beyond its end
    std::uint16_t width = 0;
    std::uint16_t height = 0;
};

/// Also fills `header` when the numbers in it contradict each other.
bool ReadBlkHeader(std::span<const std::uint8_t> data, BlkHeader& header, wxString& error);

/// Lists the tiles of a file with 16-bit colours.
bool ReadBlkTiles(std::span<const std::uint8_t> data, std::uint16_t numTiles, std::vector<BlkTile>& tiles,
                  wxString& error);

/// Decodes a tile of either kind.
bool DecodeBlkRawTile(std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);

/// Puts all tiles together. What no tile covers stays transparent.
bool ComposeBlkImage(std::span<const std::uint8_t> data, CobImage& picture, wxString& error);
