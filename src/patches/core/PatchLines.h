#pragma once

#include "caos/ScriptKey.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// How the text of patches and of CAOS sources beside them is cut into lines and words.
namespace WorldPatch {

/// One line, which points into the text it came from.
struct Line
{
    std::size_t begin = 0;
    std::size_t end = 0;   ///< past its line feed
    std::string_view text; ///< without blanks, tabs and line ends around it

    bool IsComment() const { return text.starts_with('*'); }
};

/// All lines. No line follows a final line feed.
std::vector<Line> ReadLines(std::string_view text);

/// The lines that aren't blank and aren't comments.
std::vector<Line> MeaningfulLines(std::string_view text);

/// Takes the next word off the text, with the white space before it. Empty when there is none.
std::string_view TakeWord(std::string_view& text);

/// The first word in lower case.
std::string FirstWord(std::string_view text);

/// Takes four whole numbers off the text. Each ends where it can't go on, so "9," reads as 9.
std::optional<ScriptKey> TakeClassifier(std::string_view& text);

/// Reads the classifier that follows the line's first word. Whatever stands after it doesn't matter. `classifier`
/// stays as it was when there is none.
bool ParseClassifier(std::string_view line, std::string& classifier);

/// Whether a script of a patch ends with this line: "endm", alone or as the last command.
bool EndsScript(std::string_view trimmedLine);

/// Adds a line to CAOS whose lines are joined by commas.
void AppendCaos(std::string& caos, std::string_view line);

} // namespace WorldPatch
