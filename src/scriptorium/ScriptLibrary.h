#pragma once

#include "caos/ScriptKey.h"

#include <wx/string.h>

#include <map>
#include <string>

/// An event script as a file has it. All texts are UTF-8, with plain line feeds.
struct LibraryScript
{
    std::string comments; ///< the lines above its header; empty in a dump
    std::string body;
    wxString file; ///< that defines it
};

/// The scripts of a dump of a game, or of a bootstrap folder, by what they are stored under in a game.
using ScriptLibrary = std::map<ScriptKey, LibraryScript>;

/// A whole script as its editor shows it, for searching.
struct CachedScript
{
    ScriptKey key;
    std::string text; ///< UTF-8
};
