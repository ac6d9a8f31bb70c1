#include "core/TextUtil.h"

#include <algorithm>
#include <charconv>

std::string HtmlEscape(std::string_view text, bool escapeQuotes)
{
    std::string out;
    out.reserve(text.size());
    for (char c : text) {
        if (c == '&')
            out += "&amp;";
        else if (c == '<')
            out += "&lt;";
        else if (c == '>')
            out += "&gt;";
        else if (c == '"' && escapeQuotes)
            out += "&quot;";
        else
            out += c;
    }
    return out;
}

std::string ToLower(std::string_view text)
{
    std::string out(text);
    for (char& c : out)
        c = ToLower(c);
    return out;
}

bool EqualsNoCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, [](char x, char y) { return ToLower(x) == ToLower(y); });
}

bool TryParseInt(std::string_view text, int& out)
{
    const std::size_t start = text.find_first_not_of(" \t\n\v\f\r");
    if (start == std::string_view::npos)
        return false;
    text.remove_prefix(start);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);

    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc())
        return false;
    out = value;
    return end == text.data() + text.size();
}

std::string_view Trim(std::string_view text)
{
    constexpr std::string_view kBlank = " \t\r\n";
    const std::size_t first = text.find_first_not_of(kBlank);
    if (first == std::string_view::npos)
        return {};
    return text.substr(first, text.find_last_not_of(kBlank) - first + 1);
}

std::string QuoteStr(GameVersion version, std::string_view text)
{
    const bool brackets = version == GameVersion::Creatures1 || version == GameVersion::Creatures2;
    std::string out(1, brackets ? '[' : '"');
    out += text;
    out += brackets ? ']' : '"';
    return out;
}
