#include "caos/ScriptOutline.h"

#include "caos/ScriptDefinitions.h"
#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

namespace {

void AddDefinition(ScriptOutline& outline, std::string_view line)
{
    const auto definition = ParseDefinitionLine(line);
    if (!definition || definition->name.empty())
        return;
    const ScriptKey& key = definition->key;
    if (definition->kind == ScriptDefinition::Script)
        outline.scriptNames[key] = definition->name;
    else
        outline.classNames[{key.family, key.genus, key.species}] = definition->name;
}

void AddSubroutine(EventEntry& event, std::string_view line, int number)
{
    std::size_t position = 0;
    if (!EqualsNoCase(ReadTokenFromLine(line, position), "subr"))
        return;
    const std::string_view name = ReadTokenFromLine(line, position);
    if (!name.empty())
        event.subroutines.push_back({std::string(name), number});
}

/// Joins numbers with commas.
template<typename... Numbers>
std::string List(int first, Numbers... others)
{
    return (std::to_string(first) + ... + (',' + std::to_string(others)));
}

std::string List(const ScriptKey& key)
{
    return List(key.family, key.genus, key.species, key.event);
}

} // namespace

void ScriptOutline::ParseDocument(std::string_view text)
{
    *this = {};
    bool isInEvent = false;
    int number = 0;
    for (const std::string_view content : SplitLines(text)) {
        const ScriptLine line = ReadScriptLine(content);
        if (line.kind == ScriptLine::Comment)
            AddDefinition(*this, content);
        else if (line.kind == ScriptLine::Code && isInEvent)
            AddSubroutine(events.back(), content, number);
        else if (line.kind != ScriptLine::Code && line.kind != ScriptLine::Blank)
            isInEvent = line.key.has_value();

        if (line.key)
            events.push_back({*line.key, number, {}});
        else if (line.kind == ScriptLine::Install)
            installLines.push_back(number);
        else if (line.kind == ScriptLine::Remove)
            removalLines.push_back(number);
        ++number;
    }
}

std::string ScriptOutline::ComputeStructureSignature() const
{
    std::string signature;
    for (const auto& [key, name] : classNames)
        signature += 'C' + std::apply([](auto... numbers) { return List(numbers...); }, key) + '=' + name + ';';
    for (const auto& [key, name] : scriptNames)
        signature += 'S' + List(key) + '=' + name + ';';
    for (const int line : installLines)
        signature += 'I' + std::to_string(line) + ';';
    for (const int line : removalLines)
        signature += 'R' + std::to_string(line) + ';';
    for (const EventEntry& event : events) {
        signature += 'E' + List(event.key) + '@' + std::to_string(event.line) + '{';
        for (const SubrEntry& subroutine : event.subroutines)
            signature += subroutine.name + ':' + std::to_string(subroutine.line) + ',';
        signature += "};";
    }
    return signature;
}
