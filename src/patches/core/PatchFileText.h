#pragma once

#include "patches/core/WorldPatch.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Changes patch files as text, so that all that their authors wrote stays as it is.
namespace PatchFileText {

/// Where one script operation stands: from the start of its first line to past the line feed of its last.
struct OpSpan
{
    std::size_t begin = 0;
    std::size_t end = 0;
};

/// Finds each of the operations that `WorldPatch::ParsePatch` reads, in the same order, and the place for a new one:
/// before the run section, or else at the end.
void Follow(std::string_view text, std::vector<OpSpan>& spans, std::size_t& insertAt);

/// The text with one more operation, set apart by blank lines. The operation's lines end with bare line feeds.
std::string AddOp(std::string_view text, std::string_view opText);

/// The text with this operation in place of all those on the same script, which it has to have. Nothing when these
/// can't be told from the text around them.
std::optional<std::string> ReplaceOps(std::string_view text, std::string_view classifier, std::string_view opText);

/// The text with this header in place of its own. It stays as it is when its header already says just that.
std::string WithMetadata(std::string_view text, const WorldPatch::Metadata& metadata);

/// How the text's first line ends: "\r\n" or "\n".
std::string_view NewlineOf(std::string_view text);

/// The text with each of its line feeds written as `newline`.
std::string WithNewlines(std::string_view text, std::string_view newline);

/// The value made fit for a header line: line ends become blanks, and those around it go.
std::string OneLine(std::string_view value);

} // namespace PatchFileText
