#pragma once

#include "caos/ValueDecodeInfo.h"

#include <iosfwd>

/// The heading of a name list in the guide, such as "Chemicals"; empty for an unknown list.
const char* NameListTitle(ValueDecodeInfo::NameListID id);

/// Writes the guide's line of links to a game's value tables.
void EmitReferenceTableNav(std::ostream& out, const ValueDecodeInfo& info, GameVersion game);
