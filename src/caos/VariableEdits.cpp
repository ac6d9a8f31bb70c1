#include "caos/VariableEdits.h"

#include "caos/ScriptLines.h"

#include <algorithm>
#include <ranges>
#include <string>

namespace VariableDescriptions {

namespace {

/// The edit that takes a line out, with its end.
TextReplacement RemoveLine(std::string_view script, std::string_view line)
{
    const auto start = static_cast<std::size_t>(line.data() - script.data());
    return {start, std::min(start + line.size() + 1, script.size()), {}};
}

} // namespace

std::optional<TextReplacement> PlaceVarMeta(std::string_view script, const VarMeta& meta, const Keywords& keywords)
{
    std::optional<std::string_view> existing;
    for (const std::string_view line : SplitLines(script)) {
        const std::optional<VarMeta> found = ParseVarMetaLine(line, keywords);
        if (found && found->key == meta.key) {
            existing = line;
            break;
        }
    }
    const bool saysSomething = !meta.description.empty() || (!meta.IsNamed() && !meta.chunkName.empty());
    if (saysSomething)
        return PlaceMetadata(script, existing, FormatVarMetaLine(meta));
    return existing ? std::optional(RemoveLine(script, *existing)) : std::nullopt;
}

std::vector<Definition> FindConvertibleDefinitions(std::string_view script, const Keywords& keywords)
{
    std::map<std::string, Definition> definitions = ParseDefinitions(script);
    for (const VarMeta& meta : ParseVarMeta(script, keywords))
        definitions.erase(meta.key);
    const auto values = std::views::values(definitions);
    std::vector<Definition> inOrder(values.begin(), values.end());
    std::ranges::sort(inOrder, {}, &Definition::line);
    return inOrder;
}

std::vector<TextReplacement> ConvertDefinitions(std::string_view script, std::span<const Definition> chosen,
                                                bool asNames, const Keywords& keywords)
{
    std::vector<TextReplacement> edits;
    std::string metadata;
    const std::vector<std::string_view> lines = SplitLines(script);
    for (const Definition& definition : FindConvertibleDefinitions(script, keywords)) {
        const bool isChosen = std::ranges::any_of(chosen, [&](const Definition& other) {
            return other.name == definition.name && other.description == definition.description;
        });
        if (!isChosen)
            continue;
        VarMeta meta = DescribeIndexed(definition.name, std::nullopt);
        (asNames ? meta.chunkName : meta.description) = definition.description;
        metadata += (metadata.empty() ? "" : "\n") + FormatVarMetaLine(meta);
        edits.push_back(RemoveLine(script, lines[static_cast<std::size_t>(definition.line)]));
    }
    if (edits.empty())
        return edits;

    std::ranges::reverse(edits); // The lines above an edit keep their places.
    std::string rest(script);
    for (const TextReplacement& edit : edits)
        rest.erase(edit.start, edit.end - edit.start);
    edits.push_back(PlaceMetadata(rest, std::nullopt, metadata));
    return edits;
}

} // namespace VariableDescriptions
