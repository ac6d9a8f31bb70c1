#include "formats/CobDocument.h"

#include "core/TextUtil.h"
#include "formats/Positions.h"

namespace {

/// Finds a script in a document that may be constant or not.
template<typename Document>
auto FindScript(Document& document, const CobScriptId& id) -> decltype(document.GetScript(id))
{
    auto* agent = ItemAt(document.agents, id.agent);
    if (!agent)
        return nullptr;
    if (id.kind == CobScriptKind::Remove)
        return &agent->removeScript;
    if (id.kind != CobScriptKind::Install && id.kind != CobScriptKind::Event)
        return nullptr;
    return ItemAt(id.kind == CobScriptKind::Install ? agent->installScripts : agent->eventScripts, id.index);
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
    body = TrimEnd(body, " \t\r\n,");
    return body.size() >= kEnd.size() && EqualsNoCase(body.substr(body.size() - kEnd.size()), kEnd);
}
