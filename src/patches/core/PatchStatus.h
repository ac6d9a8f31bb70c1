#pragma once

#include "patches/core/PatchEvaluation.h"
#include "patches/core/PatchPlan.h"

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Tells how a patch relates to a world whose scripts were read before.
namespace PatchStatus {

/// The scripts that the game returned, by classifier. Empty ones don't exist in the game.
using GameScripts = std::map<std::string, std::string>;

/// Reads the numbers of a classifier. False when there is anything else in the text.
bool ParseClassifier(std::string_view key, int& family, int& genus, int& species, int& event);

/// Answers requests for scripts from those read before, which must outlive it. Refuses every other request.
WorldPatch::ScriptRunner ReaderOf(const GameScripts& scripts);

/// How one operation relates to the script that it names.
struct OpStatus
{
    WorldPatch::OpState state = WorldPatch::OpState::CannotApply;
    std::string reason;       ///< why it can't be applied, or what the patch waits for
    bool alsoMatched = false; ///< it can't be applied, but another operation on the same script can, or has been

    bool present = false; ///< the script exists
    std::string gameText;

    bool hasPreview = false; ///< the script before and after the change is known
    bool beforeExists = false;
    std::string before;
    bool afterExists = false;
    std::string after;
    std::string note; ///< why there is no preview of an applied operation
};

struct Report
{
    std::vector<OpStatus> ops; ///< one for each of the patch's operations
    WorldPatch::FilePlan plan;
};

/// What applying the patch would do to a world with these scripts. Those that it names have to be among them.
Report Check(const WorldPatch::PatchFile& file, const GameScripts& scripts);

/// The remove script of an agent in an object file.
struct CobRemoveScript
{
    std::string source; ///< the file's name, in UTF-8
    std::string agentName;
    std::string text; ///< empty when the agent has none
};

/// How a cob line relates to one remove script.
struct CobMatch
{
    std::size_t scriptIndex = 0;
    OpStatus status;
};

/// For each of the patch's cob lines, the remove scripts of its agent.
std::vector<std::vector<CobMatch>> CheckCobEdits(const WorldPatch::PatchFile& file,
                                                 std::span<const CobRemoveScript> scripts);

} // namespace PatchStatus
