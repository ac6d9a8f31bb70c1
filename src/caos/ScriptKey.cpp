#include "caos/ScriptKey.h"

#include "caos/ScriptLines.h"

std::string ToString(const ScriptKey& key)
{
    return std::to_string(key.family) + ' ' + std::to_string(key.genus) + ' ' + std::to_string(key.species) + ' ' +
           std::to_string(key.event);
}

std::optional<ScriptKey> ParseScriptKey(std::string_view text)
{
    std::size_t position = 0;
    const std::optional<ScriptKey> key = ReadKeyFromLine(text, position);
    return key && ToString(*key) == text ? key : std::nullopt;
}
