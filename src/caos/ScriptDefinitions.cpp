#include "caos/ScriptDefinitions.h"

#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

std::optional<ScriptDefinition> ParseDefinitionLine(std::string_view line)
{
    std::size_t position = line.find_first_not_of(" \t");
    if (position == std::string_view::npos || !line.substr(position).starts_with("*#"))
        return std::nullopt;
    position += 2;

    ScriptDefinition definition;
    ScriptKey& key = definition.key;
    const std::string_view kind = ReadTokenFromLine(line, position);
    if (EqualsNoCase(kind, "script"))
        definition.kind = ScriptDefinition::Script;
    else if (!EqualsNoCase(kind, "class"))
        return std::nullopt;
    if (!ReadNumbersFromLine(line, position, {&key.family, &key.genus, &key.species}) ||
        (definition.kind == ScriptDefinition::Script && !ReadNumbersFromLine(line, position, {&key.event})))
        return std::nullopt;

    const std::size_t dash = line.find('-', position);
    if (dash != std::string_view::npos)
        definition.name = Trim(line.substr(dash + 1), kWhiteSpaceAndCommas);
    return definition;
}

std::string FormatDefinitionLine(const ScriptDefinition& definition)
{
    const ScriptKey& key = definition.key;
    std::string line = definition.kind == ScriptDefinition::Script ? "*#SCRIPT " : "*#CLASS ";
    line += std::to_string(key.family) + ' ' + std::to_string(key.genus) + ' ' + std::to_string(key.species);
    if (definition.kind == ScriptDefinition::Script)
        line += ' ' + std::to_string(key.event);
    return line + " - " + OnOneLine(definition.name);
}

TextReplacement PlaceDefinition(std::string_view script, const ScriptDefinition& definition)
{
    std::optional<std::string_view> existing;
    for (const std::string_view line : SplitLines(script)) {
        const auto found = ParseDefinitionLine(line);
        if (found && found->IsSameThing(definition))
            existing = line;
    }
    return PlaceMetadata(script, existing, FormatDefinitionLine(definition));
}
