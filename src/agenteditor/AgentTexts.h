#pragma once

#include "formats/AgentItem.h"

#include <wx/string.h>

class CAOSSyntax;

/// The scripts and catalogues of an agent document as texts that are edited in tabs of their own.

/// Whether a file of the document is a text that a tab can edit.
bool IsCatalogueFileChunk(const AgentDocument& document, int file);
/// Whether it is a shader pack, which an editor of its own shows.
bool IsShaderFileChunk(const AgentDocument& document, int file);

/// A stored script as its editor shows it. One that is written in a single line gets lines; others keep theirs.
wxString FormatScriptForDisplay(const std::string& script, const CAOSSyntax& syntax);

/// Puts the text of a script or catalogue into the document, which counts as modified when that changes it. False, with
/// an error to show, when the games can't store the text or the document doesn't have the item any more.
bool StoreText(AgentDocument& document, const AgentItem& item, const wxString& text, wxString& error);

/// What a tab has made of the text of a file, with the line ends that the file has.
wxString WithLineEndsOf(const AgentFileBlock& file, const wxString& text);
