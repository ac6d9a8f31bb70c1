#pragma once

#include "formats/CobDocument.h"
#include "formats/SpriteFrames.h"

#include <functional>
#include <optional>

/// Pictures of object files come from sprite files of the games and from pictures of any other program.

/// Chooses one of several frames. Nothing when the user cancels.
using FrameChoice =
    std::function<std::optional<int>(const wxString& title, std::span<const CobImageCodec::SpriteFrameInfo> frames)>;

/// Reads a picture. The file's extension says what it is. On failure the picture stays as it was.
bool ImportPicture(const wxString& path, const FrameChoice& choose, CobImage& picture, wxString& error);

/// Writes a BMP file when the path says so, otherwise a PNG file.
bool ExportPicture(const wxString& path, const CobImage& picture, wxString& error);

/// Gives an agent another picture, or an empty one, also in the form that its file will hold.
void SetPicture(CobAgent& agent, CobDocument::Version version, CobImage picture);
