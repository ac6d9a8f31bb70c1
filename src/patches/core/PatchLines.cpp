#include "patches/core/PatchLines.h"

#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

#include <algorithm>

namespace WorldPatch {

std::vector<Line> ReadLines(std::string_view text)
{
    std::vector<Line> lines;
    std::size_t begin = 0;
    for (const std::string_view content : SplitLines(text)) {
        const std::size_t end = std::min(begin + content.size() + 1, text.size());
        if (end > begin)
            lines.push_back({begin, end, Trim(content)});
        begin = end;
    }
    return lines;
}

std::vector<Line> MeaningfulLines(std::string_view text)
{
    std::vector<Line> lines = ReadLines(text);
    std::erase_if(lines, [](const Line& line) { return line.text.empty() || line.IsComment(); });
    return lines;
}

std::string_view TakeWord(std::string_view& text)
{
    std::size_t end = 0;
    const std::string_view word = ReadTokenFromLine(text, end, kWhiteSpace);
    text.remove_prefix(end);
    return word;
}

std::string FirstWord(std::string_view text)
{
    return ToLower(TakeWord(text));
}

std::optional<ScriptKey> TakeClassifier(std::string_view& text)
{
    ScriptKey key;
    for (int* number : {&key.family, &key.genus, &key.species, &key.event}) {
        if (!TakeInt(text, *number))
            return std::nullopt;
    }
    return key;
}

bool ParseClassifier(std::string_view line, std::string& classifier)
{
    TakeWord(line);
    const std::optional<ScriptKey> key = TakeClassifier(line);
    if (key)
        classifier = ToString(*key);
    return key.has_value();
}

bool EndsScript(std::string_view trimmedLine)
{
    return trimmedLine == "endm" || (trimmedLine.size() > 5 && trimmedLine.ends_with(",endm"));
}

void AppendCaos(std::string& caos, std::string_view line)
{
    if (!caos.empty())
        caos += ',';
    caos += line;
}

} // namespace WorldPatch
