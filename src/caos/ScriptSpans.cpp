#include "caos/ScriptSpans.h"

#include "caos/ScriptLines.h"

#include <algorithm>
#include <iterator>
#include <optional>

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
    const auto next = std::ranges::upper_bound(spans, line, {}, &ScriptSpan::firstLine);
    return next != spans.begin() && line < std::prev(next)->endLine ? static_cast<int>(next - spans.begin()) - 1 : -1;
}
