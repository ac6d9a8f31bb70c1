#pragma once

#include "formats/CobImage.h"

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <vector>

/// The games' sprite files: SPR with the colours of the Creatures 1 palette, S16 with plain 16-bit frames, C16 with
/// compressed ones, S32 with PNG pictures. Frames are counted from 0. On failure `error` says why and the picture is of
/// no use.

namespace CobImageCodec {

/// One frame as its file's table lists it.
struct SpriteFrameInfo
{
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::uint32_t offset = 0; ///< where the frame's data begin in the file

    bool operator==(const SpriteFrameInfo&) const = default;
};

/// Lists the frames of an S16 file without looking at their data.
bool ReadS16FrameTable(std::span<const std::uint8_t> data, std::vector<SpriteFrameInfo>& frames, wxString& error);

bool DecodeS16Frame(std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);

/// Lists the frames of an SPR file without looking at their data.
bool ReadSprFrameTable(std::span<const std::uint8_t> data, std::vector<SpriteFrameInfo>& frames, wxString& error);

bool DecodeSprFrame(std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);

} // namespace CobImageCodec

/// Lists the frames of a C16 file: all of them, or those up to and including the frame `last`.
bool WalkC16Frames(std::span<const std::uint8_t> data, std::vector<CobImageCodec::SpriteFrameInfo>& frames,
                   wxString& error, int last = -1);

bool DecodeC16Frame(std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);

/// Lists the frames of an S32 file. Their pictures may differ in size from what the list says.
bool ReadS32FrameTable(std::span<const std::uint8_t> data, std::vector<CobImageCodec::SpriteFrameInfo>& frames,
                       wxString& error);

bool DecodeS32Frame(std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);
