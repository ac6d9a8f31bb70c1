#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

class CAOSSyntax;

/// How lines are indented by their blocks.
struct IndentRules
{
    int width = 4; ///< columns for each level, and from one tab stop to the next
    bool indentComments = false;
};

/// A line, given by where it starts, and the column at which its text should begin.
struct LineIndent
{
    std::size_t lineStart = 0;
    int column = 0;

    friend bool operator==(const LineIndent&, const LineIndent&) = default;
};

// Both answers hold, in order, the lines that should begin elsewhere. A line that begins inside a string stays.

/// After Enter has made the line that starts at a place: that line, and the one above if it ends or divides a block and
/// isn't moved out yet.
std::vector<LineIndent> IndentNewLine(std::string_view script, std::size_t lineStart, const CAOSSyntax& syntax,
                                      const IndentRules& rules);

/// After a line was edited: that line, and if it closes a block, all lines of the block.
std::vector<LineIndent> IndentEditedLine(std::string_view script, std::size_t lineStart, const CAOSSyntax& syntax,
                                         const IndentRules& rules);

/// The script with the same columns at the start of its lines, written in tabs where possible, or in blanks only.
std::string ConvertIndentation(std::string_view script, int tabWidth, bool useTabs);
