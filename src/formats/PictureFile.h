#pragma once

#include "formats/CobImage.h"

#include <wx/string.h>

#include <cstdint>
#include <optional>
#include <span>

/// The kinds of picture files that agents bring along.
enum class PictureKind
{
    C16,
    S16,
    S32,
    Blk,
};

/// The kind of files with this extension, which comes without its dot.
std::optional<PictureKind> FindPictureKind(const wxString& extension);

/// What there is to see in a picture file, one picture after the other. The first one of a background is all of it, its
/// tiles follow.
struct PictureFileInfo
{
    int pictureCount = 0;
    wxString summary; ///< in a line for the user
};

/// Looks through the file without decoding its pictures. False, with an error to show, when it is damaged.
bool ReadPictureFile(PictureKind kind, std::span<const std::uint8_t> data, PictureFileInfo& info, wxString& error);

/// When it fails, `error` says why and the pixels are of no use; the size is what the file says, as far as it was read.
bool DecodePicture(PictureKind kind, std::span<const std::uint8_t> data, int index, CobImage& picture, wxString& error);

/// What a picture of the file is called, with its size.
wxString DescribePicture(PictureKind kind, int index, const CobImage& picture);
