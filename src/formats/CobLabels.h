#pragma once

#include "formats/CobDocument.h"

#include <wx/string.h>

/// What the parts of an object file are called where they are listed.

/// An agent's name; "Agent N" when it has none.
wxString MakeAgentName(const CobDocument& document, int agent);
/// The kind and the name of a file that agents need, or that travels with them.
wxString MakeCobFileLabel(std::uint16_t type, const std::string& name);

/// Names a script by its agent. The script itself needn't exist.
wxString MakeScriptDisplayLabel(const CobDocument& document, const CobScriptId& script);
