#pragma once

#include "formats/AgentDocument.h"

#include <wx/string.h>

/// What the parts of an agent file are called where they are listed.

wxString MakeAgentLabel(const AgentBlock& block);
wxString MakeDescriptionLabel(const AgentDescription& description);
wxString MakeDependencyLabel(const AgentDependency& dependency);
wxString MakeOtherTagIntLabel(const std::pair<std::string, std::uint32_t>& tag);
wxString MakeOtherTagStrLabel(const std::pair<std::string, std::string>& tag);
wxString MakeFileLabel(const AgentFileBlock& file);
wxString MakeUnknownChunkLabel(const AgentUnknownChunk& chunk);

/// Names a script by its agent. The script itself needn't exist.
wxString MakeScriptDisplayLabel(const AgentDocument& document, const AgentScriptId& script);
