#include "caos/SyntaxReader.h"

#include "caos/CAOSReference.h"
#include "caos/DataText.h"
#include "core/TextUtil.h"

#include <array>
#include <utility>

namespace {

CAOSTokenType TypeFromWord(std::string_view word)
{
    for (int type = 0; type <= static_cast<int>(CAOSTokenType::Operator); ++type) {
        if (word == TokenTypeToString(static_cast<CAOSTokenType>(type)))
            return static_cast<CAOSTokenType>(type);
    }
    return CAOSTokenType::Unknown;
}

/// Reads one line of a text table. Nothing when it has too few fields or no name.
std::optional<CAOSCommandInfo> ReadLine(std::string_view line)
{
    std::array<std::string_view, 4> fields;
    for (std::string_view& field : fields) {
        const std::size_t bar = line.find('|');
        if (bar == std::string_view::npos)
            return std::nullopt;
        field = line.substr(0, bar);
        line.remove_prefix(bar + 1);
    }
    if (fields[1].empty() || line.empty())
        return std::nullopt;

    CAOSCommandInfo info;
    info.type = TypeFromWord(fields[0]);
    info.name = ToLower(fields[1]);
    info.paramTypes = fields[2];
    std::erase(info.paramTypes, ' ');
    info.category = fields[3];
    const std::size_t bar = line.find('|');
    if (bar != std::string_view::npos) {
        info.tickBehavior = line.substr(0, bar);
        line.remove_prefix(bar + 1);
    }
    info.description = line;
    return info;
}

} // namespace

void AddScriptWords(CAOSSyntax& table)
{
    for (const std::string_view word : {"scrp", "endm", "iscr", "rscr"}) {
        if (table.FindCommand(word))
            continue;
        CAOSCommandInfo info;
        info.name = word;
        info.paramTypes = word == "scrp" ? "iiii" : "";
        info.type = CAOSTokenType::Flow;
        table.AddEntry(std::move(info));
    }
}

std::optional<CAOSSyntax> ReadSyntaxText(std::string_view text)
{
    CAOSSyntax table;
    for (const std::string_view line : DataLines(text)) {
        if (std::optional<CAOSCommandInfo> info = ReadLine(line))
            table.AddEntry(std::move(*info));
    }
    if (!table.IsLoaded())
        return std::nullopt;
    AddScriptWords(table);
    return table;
}
