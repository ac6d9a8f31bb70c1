#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// A shader pack, the ".ceshad" file from which the newer games draw with a user's shader: its source, what the
/// compilers made of it, and how the game has to draw with it.
namespace CeshadBuilder {

/// How a shader wants to be drawn.
struct BuildMarkers
{
    bool scene = false; ///< it reads what is already drawn behind it
    /// \name How many pixels it paints beyond the sprite on each side
    /// @{
    std::uint32_t bleedLeft = 0;
    std::uint32_t bleedTop = 0;
    std::uint32_t bleedRight = 0;
    std::uint32_t bleedBottom = 0;
    /// @}
};

struct PackContents
{
    std::vector<std::uint8_t> glsl; ///< what the user wrote, without the wrapper
    std::vector<std::uint8_t> spirv;
    std::vector<std::uint8_t> msl;
    std::vector<std::uint8_t> hlsl51;
    std::vector<std::uint8_t> meta; ///< from `MakeMeta`
    std::vector<std::uint8_t> dxil;
    std::vector<std::uint8_t> dxbc = {}; ///< may be missing
};

/// What a pack says about itself.
struct PackInfo
{
    bool ok = false;
    wxString error; ///< why it isn't a pack; the rest is of no use then

    std::uint32_t containerVersion = 0;
    std::uint32_t interfaceVersion = 0;
    std::string glsl;
    /// \name The sizes of its parts, 0 for a missing one
    /// @{
    std::uint32_t glslBytes = 0;
    std::uint32_t spirvBytes = 0;
    std::uint32_t mslBytes = 0;
    std::uint32_t hlslBytes = 0;
    std::uint32_t metaBytes = 0;
    std::uint32_t dxilBytes = 0;
    std::uint32_t dxbcBytes = 0;
    /// @}
    BuildMarkers markers;
};

std::vector<std::uint8_t> MakeMeta(const BuildMarkers& markers);

/// The bytes of a whole pack.
std::vector<std::uint8_t> PackContainer(const PackContents& contents);

/// Reads a whole pack, which may be anything.
PackInfo Inspect(std::span<const std::uint8_t> bytes);

} // namespace CeshadBuilder
