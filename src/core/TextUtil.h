#pragma once

#include "core/GameVersion.h"

#include <charconv>
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";

constexpr bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// Whether the byte is an ASCII letter.
constexpr bool IsLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

/// Whether the byte can stand in a name: an ASCII letter, a digit or "_".
constexpr bool IsNameByte(char c)
{
    return IsLetter(c) || IsDigit(c) || c == '_';
}

/// The text with &, < and > made safe for HTML, and the double quote too unless `escapeQuotes` is off.
std::string HtmlEscape(std::string_view text, bool escapeQuotes = true);

/// The text with A to Z in lower case. Every other byte stays, so UTF-8 and game text pass through.
std::string ToLower(std::string_view text);

/// The same in upper case.
std::string ToUpper(std::string_view text);

/// Lower case of one ASCII letter; any other byte unchanged.
constexpr char ToLower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

/// Whether two texts are equal but for the case of ASCII letters.
bool EqualsNoCase(std::string_view a, std::string_view b);

/// Reads a number of any whole type that makes up the whole text, without blanks or a plus sign.
template<typename Number>
bool ReadWhole(std::string_view text, Number& number, int base = 10)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    return error == std::errc() && end == text.data() + text.size();
}

/// Takes a decimal 32-bit integer off the start of the text, leading white space and a sign allowed. False, and both
/// stay as they were, when there is none.
bool TakeInt(std::string_view& text, int& value);

/// Reads a text that is such an integer as a whole. `out` also receives the leading number of a text with something
/// after it, but the result is then false.
bool TryParseInt(std::string_view text, int& out);

inline constexpr std::string_view kBlanksAndLineEnds = " \t\r\n";

/// The text without blanks, tabs and line ends, or other given bytes, at both ends.
std::string_view Trim(std::string_view text, std::string_view blanks = kBlanksAndLineEnds);

/// The same at the end only.
std::string_view TrimEnd(std::string_view text, std::string_view blanks = kBlanksAndLineEnds);

/// The lines of a text without their line feeds, including the empty one after a final line feed. They point into the
/// text.
std::vector<std::string_view> SplitLines(std::string_view text);

/// The text with a line feed at the end of each line, whatever other programs and games have written there.
std::string WithLineFeeds(std::string_view text);

/// A stretch of a text, and what to put in its place.
struct TextReplacement
{
    std::size_t start = 0;
    std::size_t end = 0;
    std::string text;
};

/// The text as a string literal in the game's CAOS: [text] for Creatures 1 and 2, "text" for the others.
/// Nothing is escaped: the text may not hold the closing character.
std::string QuoteStr(GameVersion version, std::string_view text);
