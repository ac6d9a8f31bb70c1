#pragma once

#include "caos/CAOSSyntax.h"
#include "core/GameVersion.h"

#include <string_view>
#include <vector>

/// The lines, counted from 0, after which the main script (up to the first "endm") gives up its turn and goes on in a
/// later tick of the game. Subroutines count where they are called. Sorted, each line once.
std::vector<int> FindTickBoundaries(std::string_view text, const CAOSSyntax& syntax, GameVersion game);
