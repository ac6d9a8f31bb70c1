#pragma once

#include "caos/ScriptSpans.h"

#include <map>
#include <optional>
#include <set>
#include <span>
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

/// Whether a word of a game makes a variable of the name in quotes after it, as "game" does.
bool IsNamedKeyword(std::string_view word, const CAOSSyntax& syntax);

/// All these words of a game, in lower case.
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

    friend bool operator==(const VarMeta&, const VarMeta&) = default;
};

std::string MakeNamedKey(std::string_view keyword, std::string_view name);

/// A named variable that nothing is said about yet. The keyword may be in any case.
VarMeta DescribeNamed(std::string_view keyword, std::string_view name);
/// The same for a numbered variable, of one script if that is given.
VarMeta DescribeIndexed(std::string_view variable, const std::optional<ScriptScope>& script);
/// The same for what a word means on a line of a text with these scripts. Nothing when it is no numbered variable, or
/// when it is that of a script and the line belongs to none.
std::optional<VarMeta> DescribeWord(std::string_view word, int line, std::span<const ScriptSpan> scripts);

/// The line that says this about a variable, without a line end. Whatever the texts hold, it is one comment line.
std::string FormatVarMetaLine(const VarMeta& meta);

std::optional<VarMeta> ParseVarMetaLine(std::string_view line, const Keywords& keywords);

/// What a text says about its variables, in order. Of several lines about one variable the first counts.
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
