#pragma once

#include "caos/ScriptBlocks.h"

#include <optional>
#include <string>
#include <string_view>

// Reads and changes single event scripts in the text of a file. A change touches the bytes of its script alone, and
// keeps the file's line ends. When it can't be made without changing what the games read of the other scripts, the
// result is empty: a missing quote does that, for example.

/// The script as an editor shows it: as written, with plain line feeds, and always with an "endm".
std::string ReadScript(const ScriptBlock& block);

/// The key of a text's script. Nothing when there is none, or when there is more beside it than comments. Those below
/// its "endm" are put above that when the script gets into a file.
std::optional<ScriptKey> FindOnlyScript(std::string_view text);

/// Puts a text with only one script in the place of the file's script with this key. That stays its key even when
/// the text names another.
std::optional<std::string> ReplaceScript(std::string_view file, const ScriptKey& key, std::string_view text);

/// Takes out a script with the comments right above it, and one blank line above those.
std::optional<std::string> RemoveScript(std::string_view file, const ScriptKey& key);

/// Adds a text with only one script at the end.
std::optional<std::string> AddScript(std::string_view file, std::string_view text);
