#pragma once

#include "caos/VariableDescriptions.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct CAOSToken;
class CAOSSyntax;
class ClassifierNames;

namespace VariableDescriptions {

/// A variable that a script uses or describes. Lines count from 0.
struct VariableEntry
{
    VarMeta meta;          ///< its line is -1 while nothing in the text describes the variable
    int firstUseLine = -1; ///< -1 when the code doesn't use it

    friend bool operator==(const VariableEntry&, const VariableEntry&) = default;
};

/// The numbered variables in a text's code, each with its first use. Each script has its own; those of the same event,
/// all install scripts and all remove scripts share theirs, as their descriptions do.
std::vector<VariableEntry> CollectScopedUsages(std::span<const CAOSToken> tokens, std::span<const ScriptSpan> scripts);

/// The named variables that a text sets, as in `setv game "score" 1`, each with the first such place.
std::vector<VariableEntry> CollectNamedDeclarations(std::span<const CAOSToken> tokens, const CAOSSyntax& syntax);

/// Variables that belong together, in the order in which people look for them.
struct VariableGroup
{
    std::string title;
    std::string subtitle; ///< may be empty
    std::vector<VariableEntry> variables;

    friend bool operator==(const VariableGroup&, const VariableGroup&) = default;
};

/// All variables of a text: those of objects, then those of each script, then the global ones. No group is empty.
std::vector<VariableGroup> GroupVariables(std::string_view text, const CAOSSyntax& syntax,
                                          const ClassifierNames& names);

} // namespace VariableDescriptions
