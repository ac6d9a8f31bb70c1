#pragma once

#include "caos/ScriptKey.h"

#include <span>
#include <string_view>
#include <vector>

/// An event script in a file of scripts. Its parts lie one after the other in the file and point into the file's text.
/// Files are cut as they are when their scripts are sent to a game, whatever stands on one line.
///
/// Without these bytes, all other scripts of the file are still what they were.
struct ScriptBlock
{
    ScriptKey key;
    std::size_t start = 0;     ///< in the file
    std::string_view preamble; ///< the comment lines right above the header
    std::string_view header;   ///< with the rest of its line, unless the body begins there
    std::string_view body;

    /// The "endm" with the rest of its line, unless more code stands there. Empty when there is none, or when the
    /// script above has none of its own: this one's then ends both.
    std::string_view closing;

    std::size_t End() const { return start + preamble.size() + header.size() + body.size() + closing.size(); }
};

/// The event scripts of a file, in order. One without an "endm" ends where the next script begins.
std::vector<ScriptBlock> FindScriptBlocks(std::string_view file);

/// The block of a script; of several the last, as the game runs them in order. Null when there is none.
const ScriptBlock* FindScriptBlock(std::span<const ScriptBlock> blocks, const ScriptKey& key);
