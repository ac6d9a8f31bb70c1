#include "formats/CobEdit.h"

#include "core/GameText.h"
#include "core/TextUtil.h"
#include "formats/Positions.h"

#include <algorithm>

namespace {

/// The agent, if there is one and the document is one of Creatures 2.
CobAgent* FindC2Agent(CobDocument& document, int agent)
{
    return document.version == CobDocument::Version::C2 ? ItemAt(document.agents, agent) : nullptr;
}

template<typename Item>
int Append(std::vector<Item>& items, Item item)
{
    items.push_back(std::move(item));
    return static_cast<int>(items.size()) - 1;
}

std::uint16_t FileType(std::string_view name)
{
    constexpr std::uint16_t kSprite = 0;
    constexpr std::uint16_t kSound = 1;
    return ToLower(name).ends_with(".wav") ? kSound : kSprite;
}

bool AnyScriptMentions(const CobAgent& agent, std::string_view word)
{
    const auto mentions = [word](const std::string& script) { return script.find(word) != std::string::npos; };
    return mentions(agent.removeScript) || std::ranges::any_of(agent.installScripts, mentions) ||
           std::ranges::any_of(agent.eventScripts, mentions);
}

bool Requires(const CobAgent& agent, std::string_view name)
{
    return std::ranges::any_of(agent.requiredFiles,
                               [name](const CobRequiredFile& file) { return IsSameCobFile(file.name, name); });
}

CobAgent MakeAgent(CobDocument::Version version)
{
    CobAgent agent;
    agent.name = "New Agent";
    if (version == CobDocument::Version::C2)
        agent.installScripts.emplace_back();
    return agent;
}

} // namespace

CobDocument NewCob(CobDocument::Version version)
{
    CobDocument document;
    document.version = version;
    document.agents.push_back(MakeAgent(version));
    return document;
}

std::optional<int> AddAgent(CobDocument& document)
{
    if (document.version != CobDocument::Version::C2)
        return std::nullopt;
    return Append(document.agents, MakeAgent(document.version));
}

std::optional<int> AddScript(CobDocument& document, int agent, CobScriptKind kind)
{
    CobAgent* owner = ItemAt(document.agents, agent);
    if (!owner)
        return std::nullopt;
    if (kind == CobScriptKind::Event)
        return Append(owner->eventScripts, {});
    if (kind == CobScriptKind::Install && document.version == CobDocument::Version::C1)
        return Append(owner->installScripts, {});
    return std::nullopt;
}

std::optional<int> AddRequiredFile(CobDocument& document, int agent, const std::string& name)
{
    CobAgent* owner = FindC2Agent(document, agent);
    if (!owner)
        return std::nullopt;
    return Append(owner->requiredFiles, {FileType(name), name});
}

std::optional<int> AddEmbeddedFile(CobDocument& document, const std::string& name, std::vector<std::uint8_t> data)
{
    if (document.version != CobDocument::Version::C2)
        return std::nullopt;
    // Scripts name files without their extension.
    const std::string_view stem = std::string_view(name).substr(0, name.rfind('.'));
    for (CobAgent& agent : document.agents) {
        if (AnyScriptMentions(agent, stem) && !Requires(agent, name))
            agent.requiredFiles.push_back({FileType(name), name});
    }
    return Append(document.embeddedFiles, {FileType(name), 0, name, std::move(data)});
}

bool IsSameCobFile(std::string_view a, std::string_view b)
{
    return DecodeGameText(a).IsSameAs(DecodeGameText(b), false);
}

bool CanRemoveAgent(const CobDocument& document, int agent)
{
    return document.version == CobDocument::Version::C2 && document.agents.size() > 1 && ItemAt(document.agents, agent);
}

bool CanRemoveScript(const CobDocument& document, const CobScriptId& script)
{
    const bool isRemovable = script.kind == CobScriptKind::Event ||
                             (script.kind == CobScriptKind::Install && document.version == CobDocument::Version::C1);
    return isRemovable && document.GetScript(script);
}

bool RemoveAgent(CobDocument& document, int agent)
{
    if (!CanRemoveAgent(document, agent))
        return false;
    RemoveAt(document.agents, agent);
    RemoveFromOrder(document.blockOrder, CobBlockKind::Agent, agent);
    return true;
}

bool RemoveScript(CobDocument& document, const CobScriptId& script)
{
    if (!CanRemoveScript(document, script))
        return false;
    CobAgent& agent = document.agents[static_cast<std::size_t>(script.agent)];
    RemoveAt(script.kind == CobScriptKind::Event ? agent.eventScripts : agent.installScripts, script.index);
    return true;
}

bool RemoveRequiredFile(CobDocument& document, int agent, int index)
{
    CobAgent* owner = FindC2Agent(document, agent);
    if (!owner || !ItemAt(owner->requiredFiles, index))
        return false;
    RemoveAt(owner->requiredFiles, index);
    return true;
}

bool RemoveEmbeddedFile(CobDocument& document, int index)
{
    if (!ItemAt(document.embeddedFiles, index))
        return false;
    RemoveAt(document.embeddedFiles, index);
    RemoveFromOrder(document.blockOrder, CobBlockKind::EmbeddedFile, index);
    return true;
}

std::optional<CobScriptId> AfterAgentRemoval(const CobScriptId& script, int removedAgent)
{
    const std::optional<int> agent = AfterRemoval(script.agent, removedAgent);
    return agent ? std::optional(CobScriptId{*agent, script.kind, script.index}) : std::nullopt;
}

std::optional<CobScriptId> AfterScriptRemoval(const CobScriptId& script, const CobScriptId& removed)
{
    if (script.agent != removed.agent || script.kind != removed.kind)
        return script;
    const std::optional<int> index = AfterRemoval(script.index, removed.index);
    return index ? std::optional(CobScriptId{script.agent, script.kind, *index}) : std::nullopt;
}
