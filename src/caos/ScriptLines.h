#pragma once

#include "caos/ScriptKey.h"
#include "core/TextUtil.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

// Reads scripts by the first words of their lines, whatever else is on them. That is quick, and an unfinished line
// changes nothing below it.

inline constexpr std::string_view kWhiteSpaceAndCommas = " \t\n\v\f\r,";

/// The text with a blank in place of each run of line breaks, so that nothing of it gets onto a line of its own.
std::string OnOneLine(std::string_view text);

/// Reads the next word at or after a position, which moves past it. Empty when there is none.
std::string_view ReadTokenFromLine(std::string_view line, std::size_t& position,
                                   std::string_view separators = kWhiteSpaceAndCommas);

/// Reads as many words as there are places for their numbers. False when one isn't a whole number.
bool ReadNumbersFromLine(std::string_view line, std::size_t& position, std::initializer_list<int*> numbers,
                         std::string_view separators = kWhiteSpaceAndCommas);

/// Reads the four whole numbers of a script's key. Nothing when one of them isn't there.
std::optional<ScriptKey> ReadKeyFromLine(std::string_view line, std::size_t& position,
                                         std::string_view separators = kWhiteSpaceAndCommas);

/// What a line says about where the scripts of a file begin and end.
struct ScriptLine
{
    enum Kind
    {
        Blank,
        Comment,
        Event,   ///< "scrp"
        Install, ///< "iscr"
        Remove,  ///< "rscr"
        End,     ///< "endm"
        Code,
    };

    Kind kind = Blank;
    std::optional<ScriptKey> key; ///< of an event script whose numbers are all there
};

ScriptLine ReadScriptLine(std::string_view line);

/// The edit that writes a line of metadata, which begins with "*#", into a script: in place of an existing line, which
/// points into the script, or else after the metadata at the head of the script. Without an existing line there may
/// also be several new ones.
TextReplacement PlaceMetadata(std::string_view script, std::optional<std::string_view> existing, std::string newLine);
