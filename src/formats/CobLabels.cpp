#include "formats/CobLabels.h"

#include "core/GameText.h"
#include "formats/Positions.h"

wxString MakeAgentName(const CobDocument& document, int position)
{
    const CobAgent* agent = ItemAt(document.agents, position);
    std::string name = agent ? agent->name : std::string();
    std::erase(name, '\0');
    return name.empty() ? wxString::Format("Agent %d", position + 1) : DecodeGameText(name);
}

wxString MakeCobFileLabel(std::uint16_t type, const std::string& name)
{
    return wxString(type == 1 ? "[WAV] " : "[S16] ") + DecodeGameText(name);
}

wxString MakeScriptDisplayLabel(const CobDocument& document, const CobScriptId& script)
{
    const CobAgent* agent = ItemAt(document.agents, script.agent);
    if (!agent)
        return "<invalid>";
    const wxString beginning = MakeAgentName(document, script.agent) + " - ";
    if (script.kind == CobScriptKind::Remove)
        return beginning + "Remove Script";
    if (script.kind == CobScriptKind::Event)
        return beginning + wxString::Format("Event Script %d", script.index + 1);
    return beginning + (agent->installScripts.size() > 1 ? wxString::Format("Install Script %d", script.index + 1)
                                                         : wxString("Install Script"));
}
