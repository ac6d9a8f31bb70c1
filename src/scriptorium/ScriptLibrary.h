#pragma once

#include "caos/ScriptKey.h"

#include <wx/string.h>

#include <map>
#include <string>

/// An event script as a file has it.
struct LibraryScript
{
    /// UTF-8, with plain line feeds. From a bootstrap folder, the whole script as it is written, from its comments to
    /// its "endm": editors show it like this. From a dump, the code alone, on one line, to be laid out.
    std::string text;
    wxString file; ///< that defines it

    bool operator==(const LibraryScript&) const = default;
};

/// The scripts of a dump of a game, or of a bootstrap folder, by what they are stored under in a game.
using ScriptLibrary = std::map<ScriptKey, LibraryScript>;

/// A whole script as its editor shows it, for searching.
struct CachedScript
{
    ScriptKey key;
    std::string text; ///< UTF-8
};
