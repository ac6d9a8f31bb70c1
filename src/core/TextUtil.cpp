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

std::string ToUpper(std::string_view text)
{
    std::string out(text);
    for (char& c : out) {
        if (c >= 'a' && c <= 'z')
            c = static_cast<char>(c - ('a' - 'A'));
    }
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

std::string_view Trim(std::string_view text, std::string_view blanks)
{
    return TrimEnd(text.substr(std::min(text.find_first_not_of(blanks), text.size())), blanks);
}

std::string_view TrimEnd(std::string_view text, std::string_view blanks)
{
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::vector<std::string_view> SplitLines(std::string_view text)
{
    std::vector<std::string_view> lines;
    std::size_t start = 0;
    for (std::size_t end; (end = text.find('\n', start)) != std::string_view::npos; start = end + 1)
        lines.push_back(text.substr(start, end - start));
    lines.push_back(text.substr(start));
    return lines;
}

std::string WithLineFeeds(std::string_view text)
{
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\r')
            result += text[i];
        else if (text.substr(i + 1, 1) != "\n")
            result += '\n';
    }
    return result;
}

std::string QuoteStr(GameVersion version, std::string_view text)
{
    const bool brackets = version == GameVersion::Creatures1 || version == GameVersion::Creatures2;
    std::string out(1, brackets ? '[' : '"');
    out += text;
    out += brackets ? ']' : '"';
    return out;
}
