#include "caos/ScriptLines.h"

#include <algorithm>

std::string OnOneLine(std::string_view text)
{
    std::string line;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        line += text.substr(start, end - start);
        start = std::min(text.find_first_not_of("\r\n", end), text.size());
        if (start > end)
            line += ' ';
    }
    return line;
}

std::string_view ReadTokenFromLine(std::string_view line, std::size_t& position, std::string_view separators)
{
    const std::size_t start = std::min(line.find_first_not_of(separators, position), line.size());
    position = std::min(line.find_first_of(separators, start), line.size());
    return line.substr(start, position - start);
}

bool ReadNumbersFromLine(std::string_view line, std::size_t& position, std::initializer_list<int*> numbers,
                         std::string_view separators)
{
    return std::ranges::all_of(
        numbers, [&](int* number) { return TryParseInt(ReadTokenFromLine(line, position, separators), *number); });
}

std::optional<ScriptKey> ReadKeyFromLine(std::string_view line, std::size_t& position, std::string_view separators)
{
    ScriptKey key;
    const bool isWhole =
        ReadNumbersFromLine(line, position, {&key.family, &key.genus, &key.species, &key.event}, separators);
    return isWhole ? std::optional(key) : std::nullopt;
}

ScriptLine ReadScriptLine(std::string_view line)
{
    std::size_t position = line.find_first_not_of(kWhiteSpace);
    if (position == std::string_view::npos)
        return {ScriptLine::Blank, {}};
    if (line[position] == '*')
        return {ScriptLine::Comment, {}};

    const std::string_view word = ReadTokenFromLine(line, position);
    if (EqualsNoCase(word, "scrp"))
        return {ScriptLine::Event, ReadKeyFromLine(line, position)};
    if (EqualsNoCase(word, "iscr"))
        return {ScriptLine::Install, {}};
    if (EqualsNoCase(word, "rscr"))
        return {ScriptLine::Remove, {}};
    if (EqualsNoCase(word, "endm"))
        return {ScriptLine::End, {}};
    return {ScriptLine::Code, {}};
}

TextReplacement PlaceMetadata(std::string_view script, std::optional<std::string_view> existing, std::string newLine)
{
    const auto startOf = [script](std::string_view line) {
        return static_cast<std::size_t>(line.data() - script.data());
    };
    if (existing) {
        const std::size_t start = startOf(*existing);
        return {start, start + existing->size() - (existing->ends_with('\r') ? 1 : 0), std::move(newLine)};
    }

    std::size_t headEnd = 0;
    for (const std::string_view line : SplitLines(script)) {
        const std::string_view content = Trim(line);
        if (!content.empty() && !content.starts_with('*'))
            break;
        if (content.starts_with("*#"))
            headEnd = startOf(line) + line.size() + 1;
    }
    if (headEnd > script.size()) // The head's last line is the script's last and has no line feed.
        return {script.size(), script.size(), '\n' + newLine};
    return {headEnd, headEnd, newLine + '\n'};
}
