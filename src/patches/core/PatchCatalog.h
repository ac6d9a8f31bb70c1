#pragma once

#include "patches/core/WorldPatch.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace WorldPatch {

/// One of several patches that are offered together. Their names match in any case.
struct CatalogEntry
{
    std::string name; ///< as other patches require it
    Metadata metadata;
    bool lockWaived = false;
    bool lockOn = false; ///< can't be switched off, unless that is waived
};

struct ChoiceState
{
    bool on = false;                  ///< chosen, or on by default
    bool locked = false;              ///< on whatever was chosen
    std::string lockedBy;             ///< the patch that requires this one; empty when it locked itself
    std::vector<std::string> missing; ///< requirements that would be off if this patch were on
    bool effective = false;           ///< on, with all that it requires
};

/// What the user's choices, by patch name, mean for each entry.
std::vector<ChoiceState> ResolveChoices(const std::vector<CatalogEntry>& catalog,
                                        const std::map<std::string, bool>& choices);

/// A hash of the text's bytes, as 16 hexadecimal digits. It finds changes; it doesn't protect against forgery.
std::string ContentHash(std::string_view text);

/// The same of just what a patch does: comments, blank lines and the kind of line ends don't count.
std::string RunHash(std::string_view text);

} // namespace WorldPatch
