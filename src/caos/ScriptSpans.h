#pragma once

#include "caos/ScriptKey.h"
#include "caos/ScriptSection.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Which script something belongs to.
struct ScriptScope
{
    ScriptSectionKind kind = ScriptSectionKind::Install;
    ScriptKey key; ///< of an event script; zeros for the others

    friend bool operator==(const ScriptScope&, const ScriptScope&) = default;
};

/// The text that stands for a script: "scrp 2 15 1000 9", "iscr" or "rscr". All install scripts share theirs, and so
/// do all remove scripts.
std::string ScriptScopeKey(const ScriptScope& scope);

/// The lines of one script in a text, from 0.
struct ScriptSpan : ScriptScope
{
    int firstLine = 0;
    int endLine = 0; ///< past the last one
};

/// The scripts of a text, in order. Code outside any script is an install script. Comments and blank lines between two
/// scripts belong to none.
std::vector<ScriptSpan> ParseScriptSpans(std::string_view text);

/// The index of the script that holds a line; -1 for none.
int FindScriptSpan(std::span<const ScriptSpan> spans, int line);

/// An event script in a file of scripts. Its parts lie one behind the other in the file, keep their line ends, and
/// point into the file's text.
struct ScriptBlock
{
    ScriptKey key;
    std::size_t start = 0;     ///< in the file
    std::string_view comments; ///< the comment lines right above the header
    std::string_view header;
    std::string_view body;
    std::string_view closing; ///< the "endm" line; empty when there is none

    std::size_t End() const { return start + comments.size() + header.size() + body.size() + closing.size(); }
};

/// The event scripts of a file, in order. One without an "endm" ends where the next script begins.
std::vector<ScriptBlock> FindScriptBlocks(std::string_view file);

/// The block of a script; of several the last, as the game runs them in order. Null when there is none.
const ScriptBlock* FindScriptBlock(std::span<const ScriptBlock> blocks, const ScriptKey& key);
