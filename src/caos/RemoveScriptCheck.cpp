#include "caos/RemoveScriptCheck.h"

#include "caos/ScriptSection.h"

#include <set>

std::vector<ValidationError> CheckRemoveScript(std::string_view text)
{
    const std::vector<CAOSToken> tokens = TokenizeCAOS(text);
    std::set<ScriptKey> installed;
    std::set<ScriptKey> removed;
    std::vector<std::pair<ScriptKey, const CAOSToken*>> removals;
    const CAOSToken* removeScript = nullptr;
    bool isRemoving = false;

    for (std::size_t i = 0; i < tokens.size(); ++i) {
        const auto rest = std::span(tokens).subspan(i);
        if (const auto script = ReadScriptHeader(rest); script && BeginsEventScript(tokens, i)) {
            installed.insert(script->key);
            isRemoving = false;
        } else if (const auto removal = ReadScriptHeader(rest, "scrx"); removal && isRemoving) {
            removed.insert(removal->key);
            removals.emplace_back(removal->key, &tokens[i]);
        } else if (tokens[i].IsWord("rscr")) {
            removeScript = &tokens[i];
            isRemoving = true;
        } else if (tokens[i].IsWord("iscr") || tokens[i].IsWord("endm")) {
            isRemoving = false;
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
