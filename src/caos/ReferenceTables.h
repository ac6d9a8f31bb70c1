#pragma once

#include "caos/ValueDecodeInfo.h"

#include <iosfwd>
#include <string_view>

/// The heading of a name list in the guide, such as "Chemicals"; empty for an unknown list.
const char* NameListTitle(ValueDecodeInfo::NameListID id);

/// Whether a name list has this heading.
bool IsNameListTitle(std::string_view text);

/// \name The guide's sections, and the links to them
/// @{
void EmitIndexLink(std::ostream& out, std::string_view anchor, std::string_view title);
void EmitSectionHeading(std::ostream& out, std::string_view anchor, std::string_view title);
/// @}

/// Writes the guide's line of links to a game's value tables.
void EmitReferenceTableNav(std::ostream& out, const ValueDecodeInfo& info, GameVersion game);

/// Writes a game's value tables, each with a section of its own. Those without rows are left out.
void EmitReferenceTables(std::ostream& out, const ValueDecodeInfo& info, GameVersion game);
