#pragma once

#include "patches/core/ScriptReplacement.h"
#include "patches/core/WorldPatch.h"

#include <string>
#include <vector>

namespace WorldPatch {

struct PlannedChange
{
    std::string classifier;
    bool removes = false;
    std::string before; ///< empty when there was no script
    std::string after;  ///< empty when the script goes
};

/// What applying a patch to a world would do.
struct FilePlan
{
    bool waiting = false; ///< the world lacks a script that the patch needs; nothing is planned
    std::vector<PlannedChange> changes;
    std::vector<std::string> conflicts; ///< scripts that none of the patch's operations fits
    std::string run;                    ///< CAOS to run after the changes
};

/// Plans a patch without changing anything. False when a script couldn't be read; the plan then holds what came before.
bool PlanFile(const PatchFile& file, const ScriptRunner& runner, FilePlan& plan);

/// Makes one planned change and reads it back. When something goes wrong after the old script was removed, it is put
/// back, and `message` tells whether that worked.
bool ApplyChange(const PlannedChange& change, const ScriptRunner& runner, std::string& message);

} // namespace WorldPatch
