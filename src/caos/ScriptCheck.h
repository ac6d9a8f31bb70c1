#pragma once

#include "caos/CAOSSyntax.h"
#include "caos/ValidationError.h"
#include "core/GameVersion.h"

#include <string_view>
#include <vector>

/// Everything that is wrong with a script for a game, its header for the build tools included, sorted by line.
std::vector<ValidationError> ValidateForGame(std::string_view text, const CAOSSyntax& syntax, GameVersion game);
