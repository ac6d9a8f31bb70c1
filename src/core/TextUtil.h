#pragma once

#include "core/GameVersion.h"

#include <string>
#include <string_view>

/// The text with &, < and > made safe for HTML, and the double quote too unless `escapeQuotes` is off.
std::string HtmlEscape(std::string_view text, bool escapeQuotes = true);

/// The text with A to Z in lower case. Every other byte stays, so UTF-8 and game text pass through.
std::string ToLower(std::string_view text);

/// Lower case of one ASCII letter; any other byte unchanged.
constexpr char ToLower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

/// Whether two texts are equal but for the case of ASCII letters.
bool EqualsNoCase(std::string_view a, std::string_view b);

/// Reads a decimal 32-bit integer, leading white space and a sign allowed. True only when the whole text is one;
/// `out` then holds it. It also receives the leading number of a text with something after it.
bool TryParseInt(std::string_view text, int& out);

/// The text without blanks, tabs and line ends at both ends.
std::string_view Trim(std::string_view text);

/// The text as a string literal in the game's CAOS: [text] for Creatures 1 and 2, "text" for the others.
/// Nothing is escaped: the text may not hold the closing character.
std::string QuoteStr(GameVersion version, std::string_view text);
