#pragma once

#include "caos/ScriptSpans.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class CAOSSyntax;

/// Names and descriptions of a script's variables, which stand in the script itself as comment lines such as
/// "*#VAR va00 Eggs -|- Number of eggs laid". Texts are UTF-8, lines count from 0.
namespace VariableDescriptions {

enum class VarScope : int
{
    Script, ///< lives as long as the script runs
    Object, ///< belongs to an agent
    Global,
};

/// Whether a word (in any case) is one of the numbered variables: va00, ov00, mv00, var0 or obv0 and so on.
bool IsVariableName(std::string_view word);

/// The scope of a numbered variable.
VarScope IndexedVarScope(std::string_view word);

/// The words of a game, in lower case, that make a variable of the name in quotes behind them, such as "game".
using Keywords = std::set<std::string, std::less<>>;
Keywords NamedKeywords(const CAOSSyntax& syntax);

/// What one line says about a variable.
struct VarMeta
{
    std::string key;       ///< tells the variable from all others of the text
    std::string keyword;   ///< of a named variable, in lower case
    std::string name;      ///< of a named variable: the text between its quotes
    std::string variable;  ///< a numbered variable, in lower case
    std::string chunkName; ///< the user's own name for a numbered variable
    std::string description;
    std::optional<ScriptScope> script; ///< the only script that the line is about, where it names one
    int line = -1;                     ///< -1 when it isn't from a text

    bool IsNamed() const { return !keyword.empty(); }
};

std::string MakeNamedKey(std::string_view keyword, std::string_view name);

/// The line that says it, without a line end. Whatever the texts hold, it is one comment line.
std::string FormatVarMetaLine(const VarMeta& meta);

std::optional<VarMeta> ParseVarMetaLine(std::string_view line, const Keywords& keywords);

/// All of a text, in order. Of several lines about one variable the first counts.
std::vector<VarMeta> ParseVarMeta(std::string_view text, const Keywords& keywords);

/// A description as authors write it by hand: "* ov00: hunger".
struct Definition
{
    std::string name; ///< the variable, in lower case
    std::string description;
    int line = 0;
};

/// The handwritten descriptions of a text, by their variables. Of several for one variable the first counts.
std::map<std::string, Definition> ParseDefinitions(std::string_view text);

} // namespace VariableDescriptions
