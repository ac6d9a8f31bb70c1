#include "ui/ShortText.h"

#include <algorithm>

namespace {

constexpr int kMostLines = 30;

/// Where the line behind the last one that is shown begins, or the end.
std::size_t FindEnd(const wxString& text)
{
    std::size_t end = 0;
    for (int line = 0; line < kMostLines && end < text.length(); ++line)
        end = std::min(text.find('\n', end), text.length() - 1) + 1;
    return end;
}

} // namespace

wxString ShortText(const wxString& text, std::size_t mostCharacters)
{
    const std::size_t end = std::min(FindEnd(text), mostCharacters);
    return end < text.length() ? text.Left(end) + " ..." : text;
}
