#pragma once

#include "patches/core/WorldPatch.h"

#include <string>
#include <string_view>

namespace WorldPatch {

/// How an operation relates to the script that it names.
enum class OpState : int
{
    WouldApply,
    Applied,
    CannotApply,
    Waiting, ///< the whole patch waits for a script that the world lacks
    Skipped, ///< an earlier operation already matches the script
};

struct Evaluation
{
    OpState state = OpState::CannotApply; ///< one of the first three
    bool removes = false;                 ///< applying deletes the script
    std::string text;                     ///< the whole script after applying, if it stays
};

/// What an operation would do to a script, compared byte for byte. `text` is empty when the script isn't `present`.
Evaluation Evaluate(const ScriptOp& op, bool present, std::string_view text);

/// At how many places the fragment begins, even where it overlaps itself.
std::size_t CountOf(std::string_view text, std::string_view fragment);

/// Whether a patch can be undone by another patch.
bool Reversible(const PatchFile& file);

/// The patch that undoes a reversible one.
PatchFile Reversed(const PatchFile& file);

} // namespace WorldPatch
