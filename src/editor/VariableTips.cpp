#include "editor/VariableTips.h"

#include "caos/VariableDescriptions.h"
#include "core/TextUtil.h"

using namespace VariableDescriptions;

VariableTips::VariableTips(std::string_view script, const CAOSSyntax& syntax) : m_scripts(ParseScriptSpans(script))
{
    for (const auto& [variable, definition] : ParseDefinitions(script))
        m_descriptions[variable] = definition.description;
    for (const VarMeta& meta : ParseVarMeta(script, NamedKeywords(syntax))) {
        if (meta.IsNamed())
            continue;
        const bool hasBoth = !meta.chunkName.empty() && !meta.description.empty();
        m_descriptions[meta.key] = meta.chunkName + (hasBoth ? " - " : "") + meta.description;
    }
}

std::string VariableTips::Find(std::string_view variable, int line) const
{
    const std::string name = ToLower(variable);
    if (!IsVariableName(name))
        return {};
    const int script = IndexedVarScope(name) == VarScope::Script ? FindScriptSpan(m_scripts, line) : -1;
    auto found = m_descriptions.end();
    if (script >= 0)
        found = m_descriptions.find(ScriptScopeKey(m_scripts[static_cast<std::size_t>(script)]) + ' ' + name);
    if (found == m_descriptions.end())
        found = m_descriptions.find(name);
    return found == m_descriptions.end() ? std::string() : found->second;
}
