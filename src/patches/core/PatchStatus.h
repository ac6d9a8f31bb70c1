#pragma once

#include "patches/core/PatchPlan.h"

#include <map>
#include <string>
#include <string_view>

/// Tells how a patch stands to a world whose scripts were read before.
namespace PatchStatus {

/// The scripts that the game returned, by classifier. Empty ones don't exist in the game.
using GameScripts = std::map<std::string, std::string>;

/// Reads the numbers of a classifier. False when there is anything else in the text.
bool ParseClassifier(std::string_view key, int& family, int& genus, int& species, int& event);

/// Answers requests for scripts from those read before, which must outlive it. Refuses every other request.
WorldPatch::ScriptRunner ReaderOf(const GameScripts& scripts);

} // namespace PatchStatus
