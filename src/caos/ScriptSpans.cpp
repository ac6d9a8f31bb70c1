#include "caos/ScriptSpans.h"

#include "caos/ScriptLines.h"

#include <algorithm>
#include <optional>

namespace {

/// The line where the comments right above a header begin; the header's own when there are none.
int FindCommentsStart(std::span<const std::string_view> lines, int header)
{
    int start = header;
    for (int line = header - 1; line >= 0; --line) {
        const ScriptLine::Kind kind = ReadScriptLine(lines[static_cast<std::size_t>(line)]).kind;
        if (kind == ScriptLine::Comment)
            start = line;
        else if (kind != ScriptLine::Blank || start == header)
            break;
    }
    return start;
}

/// The stretches of a text between its lines.
class LineOffsets
{
public:
    explicit LineOffsets(std::string_view text) : m_text(text), m_lines(SplitLines(text)) {}

    std::span<const std::string_view> Lines() const { return m_lines; }

    std::size_t StartOf(int line) const
    {
        const auto index = static_cast<std::size_t>(line);
        return index < m_lines.size() ? static_cast<std::size_t>(m_lines[index].data() - m_text.data()) : m_text.size();
    }

    std::string_view Between(int first, int end) const
    {
        return m_text.substr(StartOf(first), StartOf(end) - StartOf(first));
    }

private:
    std::string_view m_text;
    std::vector<std::string_view> m_lines;
};

} // namespace

std::string ScriptScopeKey(const ScriptScope& scope)
{
    if (scope.kind == ScriptSectionKind::Event)
        return "scrp " + ToString(scope.key);
    return scope.kind == ScriptSectionKind::Remove ? "rscr" : "iscr";
}

std::vector<ScriptSpan> ParseScriptSpans(std::string_view text)
{
    std::vector<ScriptSpan> spans;
    std::optional<ScriptSpan> open;
    const auto close = [&](int endLine) {
        if (!open)
            return;
        open->endLine = endLine;
        spans.push_back(*open);
        open.reset();
    };

    int number = 0;
    for (const std::string_view content : SplitLines(text)) {
        const ScriptLine line = ReadScriptLine(content);
        if (line.kind == ScriptLine::End) {
            close(number + 1);
        } else if (line.kind != ScriptLine::Blank && line.kind != ScriptLine::Comment &&
                   (line.kind != ScriptLine::Code || !open))
        {
            close(number);
            const auto kind = line.key                          ? ScriptSectionKind::Event
                              : line.kind == ScriptLine::Remove ? ScriptSectionKind::Remove
                                                                : ScriptSectionKind::Install;
            open = {{kind, line.key.value_or(ScriptKey())}, number, 0};
        }
        ++number;
    }
    close(number);
    return spans;
}

int FindScriptSpan(std::span<const ScriptSpan> spans, int line)
{
    const auto found =
        std::ranges::find_if(spans, [line](const auto& span) { return span.firstLine <= line && line < span.endLine; });
    return found == spans.end() ? -1 : static_cast<int>(found - spans.begin());
}

std::vector<ScriptBlock> FindScriptBlocks(std::string_view file)
{
    const LineOffsets lines(file);
    std::vector<ScriptBlock> blocks;
    int nextStart = static_cast<int>(lines.Lines().size());
    const std::vector<ScriptSpan> spans = ParseScriptSpans(file);
    // From the end, as the comments above a script end the one before it.
    for (auto span = spans.rbegin(); span != spans.rend(); ++span) {
        const int header = span->firstLine;
        const int end = std::min(span->endLine, nextStart);
        nextStart = FindCommentsStart(lines.Lines(), header);
        if (span->kind != ScriptSectionKind::Event)
            continue;
        const bool isClosed = end > header + 1 &&
                              ReadScriptLine(lines.Lines()[static_cast<std::size_t>(end - 1)]).kind == ScriptLine::End;
        const int bodyEnd = isClosed ? end - 1 : end;
        blocks.push_back({span->key, lines.StartOf(nextStart), lines.Between(nextStart, header),
                          lines.Between(header, header + 1), lines.Between(header + 1, bodyEnd),
                          lines.Between(bodyEnd, end)});
    }
    std::ranges::reverse(blocks);
    return blocks;
}

const ScriptBlock* FindScriptBlock(std::span<const ScriptBlock> blocks, const ScriptKey& key)
{
    const auto found =
        std::find_if(blocks.rbegin(), blocks.rend(), [&](const auto& block) { return block.key == key; });
    return found == blocks.rend() ? nullptr : &*found;
}
