#pragma once

#include "caos/CAOSReference.h"
#include "caos/ValueDecodeInfo.h"

#include <string>

/// The help for a game's whole language as one page for a browser: every word that the reference or the command table
/// knows, with links between them, and the tables of values. The page is UTF-8, which it doesn't say itself.
namespace CAOSGuideGenerator {

std::string GenerateAlphabetical(const CAOSReference& reference, const CAOSSyntax& syntax,
                                 const ValueDecodeInfo& values, GameVersion version);

std::string GenerateCategorical(const CAOSReference& reference, const CAOSSyntax& syntax, const ValueDecodeInfo& values,
                                GameVersion version);

} // namespace CAOSGuideGenerator
