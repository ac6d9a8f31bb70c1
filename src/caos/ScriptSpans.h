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
