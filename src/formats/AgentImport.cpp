#include "formats/AgentImport.h"

#include "core/GameText.h"
#include "core/TextUtil.h"
#include "formats/AgentTables.h"
#include "formats/Positions.h"

#include <wx/filename.h>

#include <algorithm>
#include <iterator>
#include <span>

namespace {

using Lines = std::span<const std::string_view>;

constexpr std::string_view kBlanks = " \t";

bool IsBlankOrComment(std::string_view line)
{
    const std::string_view text = Trim(line, kBlanks);
    return text.empty() || text.front() == '*';
}

bool IsRemovalHeader(std::string_view line)
{
    const std::string_view text = Trim(line, kBlanks);
    return EqualsNoCase(text.substr(0, text.find_first_of(" \t,")), "rscr");
}

std::string Join(Lines lines)
{
    std::string text;
    for (const std::string_view line : lines)
        text.append(line) += '\n';
    text.resize(TrimEnd(text, " \t\n").size());
    return text;
}

bool DependsOn(const AgentBlock& block, const std::string& file)
{
    return std::ranges::find(block.dependencies, file, &AgentDependency::file) != block.dependencies.end();
}

} // namespace

ScriptParts SplitCosIntoInstallAndRemoval(std::string_view text)
{
    const std::vector<std::string_view> lines = SplitLines(text);
    const auto header = std::ranges::find_if(lines, IsRemovalHeader);
    if (header == lines.end())
        return {.install = Join(lines), .removal = {}};

    const auto installEnd = std::find_if_not(std::make_reverse_iterator(header), lines.rend(), IsBlankOrComment).base();
    std::vector<std::string_view> removal(installEnd, header);
    removal.insert(removal.end(), header + 1, lines.end());
    const auto start = std::ranges::find_if(removal, [](auto line) { return !Trim(line, kBlanks).empty(); });
    return {.install = Join({lines.begin(), installEnd}), .removal = Join({start, removal.end()})};
}

std::optional<AgentScriptId> AddScriptParts(AgentDocument& document, int position, const ScriptParts& parts)
{
    AgentBlock* block = ItemAt(document.blocks, position);
    if (!block || (parts.install.empty() && parts.removal.empty()))
        return std::nullopt;
    if (!parts.removal.empty()) {
        std::string script = block->removeScript.value_or("");
        if (!script.empty() && !script.ends_with('\n'))
            script += '\n';
        block->removeScript = script + parts.removal + '\n';
    }
    if (parts.install.empty())
        return AgentScriptId{position, AgentScriptId::Remove, 0};
    block->installScripts.push_back(parts.install + '\n');
    return AgentScriptId{position, AgentScriptId::Install, static_cast<int>(block->installScripts.size())};
}

int AddFile(AgentDocument& document, const std::string& name, std::vector<std::uint8_t> data)
{
    document.files.push_back({.name = name, .compressed = true, .data = std::move(data)});
    const int position = static_cast<int>(document.files.size()) - 1;
    LinkFileChunkToDependencies(document, position);
    return position;
}

bool FileChunkHasMissingDeps(const AgentDocument& document, int position)
{
    const AgentFileBlock* file = ItemAt(document.files, position);
    return file && !file->name.empty() &&
           !std::ranges::all_of(document.blocks, [&](const AgentBlock& block) { return DependsOn(block, file->name); });
}

bool LinkFileChunkToDependencies(AgentDocument& document, int position)
{
    if (!FileChunkHasMissingDeps(document, position))
        return false;
    const std::string& name = ItemAt(document.files, position)->name;
    const std::uint32_t category = GuessCategoryFromExtension(wxFileName(DecodeGameText(name)).GetExt());
    for (AgentBlock& block : document.blocks) {
        if (DependsOn(block, name))
            continue;
        block.dependencies.push_back({name, category});
    }
    return true;
}
