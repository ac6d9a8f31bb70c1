#pragma once

#include "patches/core/DiffScript.h"
#include "patches/core/WorldPatch.h"

#include <string>
#include <string_view>
#include <vector>

/// Two versions of a script, command beside command. Both are in the games' form, with commas between the commands.
namespace PatchGenerator {

struct AlignmentStep
{
    DiffStep kind = DiffStep::Common;
    std::size_t oldIndex = 0; ///< of the old command, unless it was added
    std::size_t newIndex = 0; ///< of the new command, unless it was deleted
};

struct Alignment
{
    std::string oldText;
    std::string newText; ///< with the old text's own spelling of each command that differs in blanks alone
    std::vector<std::string> oldCommands;
    std::vector<std::string> newCommands;
    std::vector<std::size_t> oldStarts;
    std::vector<std::size_t> newStarts;
    std::vector<AlignmentStep> steps;
};

/// A stretch of steps, the last one included.
struct Range
{
    std::size_t first = 0;
    std::size_t last = 0;
    bool accepted = false; ///< its hunk is known to be good
};

Alignment Align(std::string_view oldText, std::string_view newText);

/// Replaces the old commands of the stretch by its new ones.
WorldPatch::Hunk HunkFor(const Alignment& alignment, const Range& range);

} // namespace PatchGenerator
