#include "caos/RemoveScriptCheck.h"

#include "caos/ScriptSection.h"

#include <set>

std::vector<ValidationError> CheckRemoveScript(std::string_view text)
{
    const std::vector<CAOSToken> tokens = TokenizeFile(text);
    std::set<ScriptKey> installed;
    std::set<ScriptKey> removed;
    std::vector<std::pair<ScriptKey, const CAOSToken*>> removals;
    const CAOSToken* removeScript = nullptr;

    for (const ScriptRange& script : FindScriptRanges(tokens)) {
        if (script.kind == ScriptSectionKind::Event)
            installed.insert(script.key);
        if (script.kind != ScriptSectionKind::Remove)
            continue;
        removeScript = &tokens[script.first];
        for (std::size_t i = script.body; i < script.end; ++i) {
            if (const auto removal = ReadScriptHeader(std::span(tokens).subspan(i), "scrx")) {
                removed.insert(removal->key);
                removals.emplace_back(removal->key, &tokens[i]);
            }
        }
    }
    if (!removeScript)
        return {};

    std::vector<ValidationError> warnings;
    for (const ScriptKey& key : installed) {
        if (!removed.contains(key))
            warnings.push_back(
                {removeScript->line, removeScript->column, 0, "Removal section is missing scrx " + ToString(key)});
    }
    for (const auto& [key, token] : removals) {
        if (!installed.contains(key))
            warnings.push_back({token->line, token->column, 0,
                                "scrx " + ToString(key) + " does not match any event script in this file"});
    }
    SortByLine(warnings);
    return warnings;
}
