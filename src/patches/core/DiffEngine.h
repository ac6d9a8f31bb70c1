#pragma once

#include <cstdint>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

enum class DiffLineKind : std::uint32_t
{
    Equal,
    Added,
    Deleted,
    Modified,
    Padding, ///< an empty row that keeps the sides aligned
};

/// One row of one side.
struct DiffLine
{
    DiffLineKind kind = DiffLineKind::Equal;
    std::string text;   ///< without its line end
    int lineNumber = 0; ///< counted from 1; 0 for padding
};

/// A stretch of bytes that differs within a modified row.
struct InlineChange
{
    int line = 0; ///< the row
    int start = 0;
    int length = 0;
};

/// A block of changed rows, the last ones included.
struct DiffHunk
{
    int leftStart = 0;
    int leftEnd = 0;
    int rightStart = 0;
    int rightEnd = 0;
};

/// Two texts side by side, row for row.
struct DiffResult
{
    std::vector<DiffLine> leftLines;
    std::vector<DiffLine> rightLines;
    std::vector<DiffHunk> hunks;
    std::vector<InlineChange> leftInline;
    std::vector<InlineChange> rightInline;
};

namespace DiffEngine {

/// The lines without their line ends, "\r\n" as well. No line follows a final line end. They point into the text.
std::vector<std::string_view> SplitLines(std::string_view text);

/// Compares an old text, on the left, with a new one. Once it is told to stop, the result is of no use.
DiffResult Compute(std::string_view left, std::string_view right, const std::stop_token& stop = {});

} // namespace DiffEngine
