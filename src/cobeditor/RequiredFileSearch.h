#pragma once

#include "formats/CobDocument.h"

#include <wx/string.h>

#include <optional>

class GameConnection;

/// A file that an agent needs, as it was found.
struct FoundFile
{
    std::vector<std::uint8_t> data;
    wxString path; ///< empty when it travels in the document
};

/// Looks for a file in the document, then beside the document's own file (which may have none yet) and in the folders
/// of the game, then in the connected game.
std::optional<FoundFile> FindRequiredFile(const CobDocument& document, const CobRequiredFile& file,
                                          const wxString& documentPath, const GameConnection& game);
