#include "caos/ScriptKey.h"

#include "core/TextUtil.h"

#include <algorithm>

std::string ToString(const ScriptKey& key)
{
    return std::to_string(key.family) + ' ' + std::to_string(key.genus) + ' ' + std::to_string(key.species) + ' ' +
           std::to_string(key.event);
}

std::optional<ScriptKey> ParseScriptKey(std::string_view text)
{
    ScriptKey key;
    const std::string_view all = text;
    for (int* number : {&key.family, &key.genus, &key.species, &key.event}) {
        const std::size_t end = std::min(text.find(' '), text.size());
        if (!TryParseInt(text.substr(0, end), *number))
            return std::nullopt;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return ToString(key) == all ? std::optional(key) : std::nullopt;
}
