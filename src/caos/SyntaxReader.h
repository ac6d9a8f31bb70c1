#pragma once

#include "caos/CAOSSyntax.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

/// Reads a table in text form: a line "type|name|parameters|category|tick|description" for each word. Nothing when no
/// line holds a word.
std::optional<CAOSSyntax> ReadSyntaxText(std::string_view text);

/// Whether a file begins as an engine's own, compressed table does.
bool IsSyntaxArchive(std::span<const std::uint8_t> file);

/// Reads an engine's own table. `ceText` is the text of the "caos.ce" beside it, which lists the words of the Community
/// Edition. Nothing when the file is damaged.
std::optional<CAOSSyntax> ReadSyntaxArchive(std::span<const std::uint8_t> file, std::string_view ceText);

/// Adds the words that frame a script ("scrp", "endm", "iscr", "rscr") where a table lacks them. Both readers do it.
void AddScriptWords(CAOSSyntax& table);
