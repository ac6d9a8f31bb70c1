#include "formats/CobDocument.h"

#include "core/TextUtil.h"

namespace {

/// Finds a script in a document that may be constant or not.
template<typename Document>
auto FindScript(Document& document, const CobScriptId& id) -> decltype(document.GetScript(id))
{
    if (id.agent < 0 || static_cast<std::size_t>(id.agent) >= document.agents.size())
        return nullptr;
    auto& agent = document.agents[static_cast<std::size_t>(id.agent)];
    if (id.kind == CobScriptKind::Remove)
        return &agent.removeScript;
    if (id.kind != CobScriptKind::Install && id.kind != CobScriptKind::Event)
        return nullptr;
    auto& scripts = id.kind == CobScriptKind::Install ? agent.installScripts : agent.eventScripts;
    const bool isThere = id.index >= 0 && static_cast<std::size_t>(id.index) < scripts.size();
    return isThere ? &scripts[static_cast<std::size_t>(id.index)] : nullptr;
}

} // namespace

std::string* CobDocument::GetScript(const CobScriptId& id)
{
    return FindScript(*this, id);
}

const std::string* CobDocument::GetScript(const CobScriptId& id) const
{
    return FindScript(*this, id);
}

bool BodyHasTrailingEndm(std::string_view body)
{
    constexpr std::string_view kEnd = "endm";
    body = body.substr(0, body.find_last_not_of(" \t\r\n,") + 1);
    return body.size() >= kEnd.size() && EqualsNoCase(body.substr(body.size() - kEnd.size()), kEnd);
}
