#include "patches/core/ScriptAlignment.h"

#include "patches/core/PatchGenerator.h"

#include <algorithm>
#include <optional>

namespace PatchGenerator {

namespace {

constexpr std::string_view kBlank = " \t\r\n";

/// The command's words with single blanks between them: equal for two spellings of one command.
std::string CommandKey(std::string_view command)
{
    std::string key;
    for (;;) {
        command.remove_prefix(std::min(command.find_first_not_of(kBlank), command.size()));
        if (command.empty())
            return key;
        const bool bracket = command[0] == '[';
        const std::size_t end = bracket ? command.find(']') : command.find_first_of(" \t\r\n,");
        const std::string_view token = command.substr(0, bracket && end != std::string_view::npos ? end + 1 : end);
        if (!key.empty())
            key += ' ';
        key += token;
        command.remove_prefix(token.size());
        if (!bracket && command.starts_with(','))
            command.remove_prefix(1);
    }
}

std::vector<std::string> CommandKeys(const std::vector<std::string>& commands)
{
    std::vector<std::string> keys;
    std::ranges::transform(commands, std::back_inserter(keys), CommandKey);
    return keys;
}

/// Where each command begins when they are joined by commas.
std::vector<std::size_t> Starts(const std::vector<std::string>& commands)
{
    std::vector<std::size_t> starts;
    std::size_t start = 0;
    for (const std::string& command : commands) {
        starts.push_back(start);
        start += command.size() + 1;
    }
    return starts;
}

std::string Join(const std::vector<std::string>& commands)
{
    std::string text;
    for (const std::string& command : commands) {
        if (&command != &commands.front())
            text += ',';
        text += command;
    }
    return text;
}

/// A stretch of neighbouring commands.
class Stretch
{
public:
    void Add(std::size_t index)
    {
        m_first = m_first.value_or(index);
        m_last = index;
    }

    std::string In(const std::string& text, const std::vector<std::string>& commands,
                   const std::vector<std::size_t>& starts) const
    {
        if (!m_first)
            return {};
        const std::size_t begin = starts[*m_first];
        return text.substr(begin, starts[m_last] + commands[m_last].size() - begin);
    }

private:
    std::optional<std::size_t> m_first;
    std::size_t m_last = 0;
};

} // namespace

Alignment Align(std::string_view oldText, std::string_view newText)
{
    Alignment alignment;
    alignment.oldText = oldText;
    alignment.oldCommands = SplitCommands(oldText);
    std::vector<std::string> edited = SplitCommands(newText);

    const std::vector<std::string> oldKeys = CommandKeys(alignment.oldCommands);
    const std::vector<std::string> editedKeys = CommandKeys(edited);
    std::size_t oldIndex = 0;
    std::size_t editedIndex = 0;
    for (DiffStep kind : CompareLists({oldKeys.begin(), oldKeys.end()}, {editedKeys.begin(), editedKeys.end()})) {
        alignment.steps.push_back({kind, oldIndex, alignment.newCommands.size()});
        if (kind == DiffStep::Common)
            alignment.newCommands.push_back(alignment.oldCommands[oldIndex]);
        else if (kind == DiffStep::Added)
            alignment.newCommands.push_back(std::move(edited[editedIndex]));
        oldIndex += kind == DiffStep::Added ? 0 : 1;
        editedIndex += kind == DiffStep::Deleted ? 0 : 1;
    }
    alignment.newText = Join(alignment.newCommands);
    alignment.oldStarts = Starts(alignment.oldCommands);
    alignment.newStarts = Starts(alignment.newCommands);
    return alignment;
}

WorldPatch::Hunk HunkFor(const Alignment& alignment, const Range& range)
{
    Stretch before;
    Stretch after;
    for (std::size_t i = range.first; i <= range.last; ++i) {
        const AlignmentStep& step = alignment.steps[i];
        if (step.kind != DiffStep::Added)
            before.Add(step.oldIndex);
        if (step.kind != DiffStep::Deleted)
            after.Add(step.newIndex);
    }
    WorldPatch::Hunk hunk{before.In(alignment.oldText, alignment.oldCommands, alignment.oldStarts),
                          after.In(alignment.newText, alignment.newCommands, alignment.newStarts)};
    const auto endsWithBlank = [](const std::string& text) { return text.ends_with(' ') || text.ends_with('\t'); };
    while (endsWithBlank(hunk.original) && !hunk.replacement.empty() && hunk.original.back() == hunk.replacement.back())
    {
        hunk.original.pop_back();
        hunk.replacement.pop_back();
    }
    return hunk;
}

} // namespace PatchGenerator
