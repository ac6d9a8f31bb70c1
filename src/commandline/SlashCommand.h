#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A word of a slash command.
struct SlashWord
{
    std::string text;       ///< without its quotes
    std::string_view typed; ///< as it stands in the line
};

/// The words of a line: white space separates them, double quotes keep it inside one. The words point into the line.
std::vector<SlashWord> SplitSlashCommand(std::string_view line);

/// The words as one text, with a blank between them: as the user means them, or as they were typed, with their quotes.
/// @{
std::string JoinWords(std::span<const SlashWord> words);
std::string JoinTypedWords(std::span<const SlashWord> words);
/// @}

/// A snippet's text with the arguments in its gaps: %1 to %9 for one, %* for all, %% for a percent sign. Gaps without
/// an argument go.
std::string FillSnippet(std::string_view text, std::span<const SlashWord> arguments);
