#pragma once

#include <string_view>
#include <utility>
#include <vector>

/// What differs between two versions of a text, cut at whole characters.
struct TextChange
{
    std::size_t start = 0;  ///< where both versions begin to differ
    std::size_t oldEnd = 0; ///< where the rest of the old text begins, which is equal again
    std::size_t newEnd = 0;
};
TextChange FindChange(std::string_view oldText, std::string_view newText);

/// Where a place of a script is after the script was laid out anew. Only blanks, tabs, line ends and commas may differ:
/// a place after a word stays after it, a place among blanks goes before the next word.
std::size_t MapReformatPosition(std::string_view oldText, std::string_view newText, std::size_t position);

/// The same for a caret: one at the end of a line, as on a blank line, doesn't go to a word further below.
std::size_t MapReformatCaret(std::string_view oldText, std::string_view newText, std::size_t caret);

/// The line (from 0) that is equal to the given one, nearest to where that was; of two, the upper one. Where there is
/// none, and for a blank line, the old number, or the last line's.
int FindMovedLine(std::string_view text, std::string_view line, int oldLine);

/// The start and end of every place where a word stands by itself, in any case.
std::vector<std::pair<int, int>> FindWholeWords(std::string_view text, std::string_view word);
