#include "editor/TextPlaces.h"

#include "core/TextUtil.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool IsContinuation(char c)
{
    return (static_cast<unsigned char>(c) & 0xC0) == 0x80;
}

bool IsLayout(char c)
{
    return c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == ',';
}

std::size_t CountContent(std::string_view text)
{
    return text.size() - static_cast<std::size_t>(std::ranges::count_if(text, IsLayout));
}

} // namespace

TextChange FindChange(std::string_view oldText, std::string_view newText)
{
    const std::size_t shorter = std::min(oldText.size(), newText.size());
    const auto same =
        std::mismatch(oldText.begin(), oldText.begin() + static_cast<std::ptrdiff_t>(shorter), newText.begin());
    auto start = static_cast<std::size_t>(same.first - oldText.begin());
    while (start > 0 && ((start < oldText.size() && IsContinuation(oldText[start])) ||
                         (start < newText.size() && IsContinuation(newText[start]))))
        --start;

    const auto rest = static_cast<std::ptrdiff_t>(shorter - start);
    const auto sameEnd = std::mismatch(oldText.rbegin(), oldText.rbegin() + rest, newText.rbegin());
    auto tail = static_cast<std::size_t>(sameEnd.first - oldText.rbegin());
    while (tail > 0 && IsContinuation(oldText[oldText.size() - tail]))
        --tail;
    return {start, oldText.size() - tail, newText.size() - tail};
}

std::size_t MapReformatPosition(std::string_view oldText, std::string_view newText, std::size_t position)
{
    position = std::min(position, oldText.size());
    const std::size_t before = CountContent(oldText.substr(0, position));
    const bool followsContent = position > 0 && !IsLayout(oldText[position - 1]);

    std::size_t passed = 0;
    for (std::size_t i = 0; i < newText.size(); ++i) {
        if (IsLayout(newText[i]))
            continue;
        if (!followsContent && passed == before)
            return i;
        ++passed;
        if (followsContent && passed == before)
            return i + 1;
    }
    return newText.size();
}

std::size_t MapReformatCaret(std::string_view oldText, std::string_view newText, std::size_t caret)
{
    const std::size_t place = MapReformatPosition(oldText, newText, caret);
    const auto textBefore =
        std::find_if_not(oldText.rend() - static_cast<std::ptrdiff_t>(caret), oldText.rend(), IsLayout);
    const auto textEnd = static_cast<std::size_t>(oldText.rend() - textBefore);
    const std::size_t next = oldText.find_first_not_of(" \t\r,", caret);
    const bool isAtLineEnd = next == std::string_view::npos || oldText[next] == '\n';
    if (textEnd == caret || !isAtLineEnd)
        return place;

    // The caret stays as many lines below the text before it as it was, where there still are so many.
    std::size_t lineStart = textEnd > 0 ? MapReformatPosition(oldText, newText, textEnd) : 0;
    for (auto lines = std::ranges::count(oldText.substr(textEnd, caret - textEnd), '\n'); lines > 0; --lines) {
        const std::size_t lineEnd = newText.find('\n', lineStart);
        if (lineEnd >= place)
            return place;
        lineStart = lineEnd + 1;
    }
    return std::min(newText.find('\n', lineStart), place);
}

int FindMovedLine(std::string_view text, std::string_view line, int oldLine)
{
    const bool isBlank = Trim(line).empty();
    int best = -1;
    int number = 0;
    for (std::size_t start = 0;; ++number) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        std::string_view candidate = text.substr(start, end - start);
        if (candidate.ends_with('\r'))
            candidate.remove_suffix(1);
        if (!isBlank && candidate == line && (best < 0 || std::abs(number - oldLine) < std::abs(best - oldLine)))
            best = number;
        if (end == text.size())
            break;
        start = end + 1;
    }
    return best >= 0 ? best : std::clamp(oldLine, 0, number);
}

std::vector<std::pair<int, int>> FindWholeWords(std::string_view text, std::string_view word)
{
    std::vector<std::pair<int, int>> places;
    if (word.empty())
        return places;
    const std::string lowerText = ToLower(text);
    const std::string lowerWord = ToLower(word);
    std::size_t start = lowerText.find(lowerWord);
    while (start != std::string::npos) {
        const std::size_t end = start + word.size();
        if ((start == 0 || !IsNameByte(text[start - 1])) && (end == text.size() || !IsNameByte(text[end])))
            places.emplace_back(static_cast<int>(start), static_cast<int>(end));
        start = lowerText.find(lowerWord, end);
    }
    return places;
}
