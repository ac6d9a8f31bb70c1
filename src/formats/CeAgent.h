#pragma once

#include "core/GameVersion.h"
#include "formats/AgentDocument.h"

#include <wx/string.h>

class CAOSSyntax;

/// Agents that need an engine of the Community Edition go by an extension of their own, so that no other engine tries
/// to install them.

/// The game that the scripts of the document are for.
GameVersion GameOfAgents(const AgentDocument& document);

/// Whether the document needs such an engine. Scripts are checked against the command table of their game; without
/// one, only files and dependencies decide.
bool RequiresCEAgent(const AgentDocument& document, const CAOSSyntax& syntax, GameVersion game);

/// The path with the extension of such agents.
wxString ForceCEAgentExtension(const wxString& path);
