#pragma once

#include "scriptorium/ScriptLibrary.h"

#include <span>

// A dump is a text file with a game's event scripts. Any file with event scripts can be read as one.

/// Reads the scripts without their comments. False when the file couldn't be read.
bool ReadScriptDump(const wxString& path, ScriptLibrary& library, wxString& error);

/// Writes scripts into a file, with a blank line between two.
bool WriteScripts(const wxString& path, std::span<const CachedScript> scripts, wxString& error);
