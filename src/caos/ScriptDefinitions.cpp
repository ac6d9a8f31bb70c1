#include "caos/ScriptDefinitions.h"

#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

namespace {

/// The offset of a line that points into the text.
std::size_t OffsetOf(std::string_view line, std::string_view text)
{
    return static_cast<std::size_t>(line.data() - text.data());
}

} // namespace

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
        definition.name = Trim(line.substr(dash + 1));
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
    const std::string newLine = FormatDefinitionLine(definition);
    std::optional<TextReplacement> existing;
    std::size_t headEnd = 0;
    bool isInHead = true;
    for (std::string_view line : SplitLines(script)) {
        const std::size_t start = OffsetOf(line, script);
        const std::size_t end = start + line.size();
        const auto found = ParseDefinitionLine(line);
        if (found && found->IsSameThing(definition))
            existing = {start, line.ends_with('\r') ? end - 1 : end, newLine};

        const std::string_view content = Trim(line);
        isInHead = isInHead && (content.empty() || content.starts_with('*'));
        if (isInHead && content.starts_with("*#"))
            headEnd = end + 1;
    }
    if (existing)
        return *existing;
    if (headEnd > script.size()) // The head's last line is the script's last and has no line feed.
        return {script.size(), script.size(), '\n' + newLine};
    return {headEnd, headEnd, newLine + '\n'};
}
