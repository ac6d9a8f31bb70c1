#include "cobeditor/CobTree.h"

#include "formats/CobLabels.h"
#include "formats/Positions.h"

wxString CobTree::MakeLabel(const CobItem& item) const
{
    const auto count = [](const char* name, std::size_t number) { return wxString::Format("%s (%zu)", name, number); };
    if (item.kind == CobItem::Author)
        return "Author Info";
    if (item.kind == CobItem::EmbeddedFiles)
        return count("Embedded Files", m_document.embeddedFiles.size());
    if (const CobEmbeddedFile* file = ItemAt(m_document.embeddedFiles, item.index);
        file && item.kind == CobItem::EmbeddedFile)
        return MakeCobFileLabel(file->type, file->name);

    const CobAgent* agent = ItemAt(m_document.agents, item.agent);
    if (!agent)
        return {};
    switch (item.kind) {
    case CobItem::Agent:
        return "Agent: " + MakeAgentName(m_document, item.agent);
    case CobItem::AgentProperties:
        return "Properties";
    case CobItem::InstallScript:
        return agent->installScripts.size() > 1 ? wxString::Format("Install Script %d", item.index + 1)
                                                : wxString("Install Script");
    case CobItem::RemoveScript:
        return "Remove Script";
    case CobItem::EventScripts:
        return count("Event Scripts", agent->eventScripts.size());
    case CobItem::EventScript:
        return wxString::Format("Event %d", item.index + 1);
    case CobItem::Picture:
        return "Picture";
    case CobItem::RequiredFiles:
        return count("Required Files", agent->requiredFiles.size());
    case CobItem::RequiredFile: {
        const CobRequiredFile* file = ItemAt(agent->requiredFiles, item.index);
        return file ? MakeCobFileLabel(file->type, file->name) : wxString();
    }
    case CobItem::Root:
    case CobItem::Author:
    case CobItem::EmbeddedFiles:
    case CobItem::EmbeddedFile:
        break; // These items belong to no agent.
    }
    return {};
}

void CobTree::Fill(const wxTreeItemId& root)
{
    const bool isC2 = m_document.version == CobDocument::Version::C2;
    if (isC2)
        Append(root, {CobItem::Author});
    for (int agent = 0; agent < static_cast<int>(m_document.agents.size()); ++agent) {
        const wxTreeItemId item = Append(root, {CobItem::Agent, agent});
        FillAgent(item, agent);
        Expand(item);
    }
    if (isC2)
        AppendAll(Append(root, {CobItem::EmbeddedFiles}), {CobItem::EmbeddedFile}, m_document.embeddedFiles.size());
}

void CobTree::FillAgent(const wxTreeItemId& item, int position)
{
    const CobAgent& agent = m_document.agents[static_cast<std::size_t>(position)];
    const bool isC2 = m_document.version == CobDocument::Version::C2;
    Append(item, {CobItem::AgentProperties, position});
    // A Creatures 2 agent always has an install script, if only an empty one.
    AppendAll(item, {CobItem::InstallScript, position}, isC2 ? 1 : agent.installScripts.size());
    if (isC2)
        Append(item, {CobItem::RemoveScript, position});
    const wxTreeItemId events = Append(item, {CobItem::EventScripts, position});
    AppendAll(events, {CobItem::EventScript, position}, agent.eventScripts.size());
    Expand(events);
    Append(item, {CobItem::Picture, position});
    if (isC2)
        AppendAll(Append(item, {CobItem::RequiredFiles, position}), {CobItem::RequiredFile, position},
                  agent.requiredFiles.size());
}
