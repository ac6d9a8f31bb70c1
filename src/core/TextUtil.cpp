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

bool TakeInt(std::string_view& text, int& value)
{
    std::string_view number = text.substr(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
    if (number.starts_with('+') && !number.starts_with("+-"))
        number.remove_prefix(1);
    const char* textEnd = text.data() + text.size();
    const auto [end, error] = std::from_chars(number.data(), textEnd, value);
    if (error != std::errc())
        return false;
    text = {end, textEnd};
    return true;
}

bool TryParseInt(std::string_view text, int& out)
{
    return TakeInt(text, out) && text.empty();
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
