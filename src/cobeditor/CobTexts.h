#pragma once

#include "core/GameVersion.h"
#include "formats/CobDocument.h"

#include <wx/string.h>

class CAOSSyntax;

/// The scripts of an object document as texts that are edited in tabs of their own.

/// The game that has such objects.
GameVersion GetGame(const CobDocument& document);

/// A script as its editor shows it: one statement a line, event scripts with their "endm". Empty when the document
/// doesn't have the script.
wxString FormatScriptForDisplay(const CobDocument& document, const CobScriptId& id, const CAOSSyntax& syntax);

/// Puts the text of a script into the document, which counts as modified when that changes it. A text that says the
/// same as the stored script, or as an earlier version of it (which may be null), leaves its bytes as they are. False,
/// with an error to show, when the games can't store the text or the document doesn't have the script any more.
bool StoreScript(CobDocument& document, const CobScriptId& id, const wxString& text, const std::string* earlier,
                 wxString& error);
