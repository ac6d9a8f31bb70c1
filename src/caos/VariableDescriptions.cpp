/*
 * Reads and writes the descriptions of variables that are kept in script comments, both as "*#VAR"
 * lines and as plain remarks such as "* va00 - counter". The `key` of a `VarMeta` holds it
 * together: the Describe functions build it, `FormatVarMetaLine` writes it out, and
 * `ParseVarMetaLine` rebuilds it through the same functions, so both directions agree. The set
 * from `NamedKeywords` must be made first, since the parser knows a named variable only by its
 * keyword.
 */
#include "caos/VariableDescriptions.h"

#include "caos/CAOSSyntax.h"
#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

#include <algorithm>

namespace VariableDescriptions {

namespace {

constexpr std::string_view kSeparator = "-|-";

/// Takes the letters, digits and underscores off the front of a text.
std::string_view TakeWord(std::string_view& text)
{
    const auto length = static_cast<std::size_t>(std::ranges::find_if_not(text, IsNameByte) - text.begin());
    const std::string_view word = text.substr(0, length);
    text.remove_prefix(length);
    return word;
}

/// The name between quotes at the start of a text, which then begins after it. A backslash keeps the byte after it.
std::optional<std::string> TakeQuotedName(std::string_view& text)
{
    if (!text.starts_with('"'))
        return std::nullopt;
    // Starts behind the opening quote. If no closing quote follows, the text stays as it was.
    for (std::size_t i = 1; i < text.size(); ++i) {
        if (text[i] == '"') {
            std::string name(text.substr(1, i - 1));
            text.remove_prefix(i + 1);
            return name;
        }
        // Skips the byte after a backslash, so \" doesn't end the name. The backslash itself stays
        // in the name.
        if (text[i] == '\\')
            ++i;
    }
    return std::nullopt;
}

// Keeps a chunk name from ending early when the line is read back. It searches from the start each
// time because a replacement can form a new separator: "-|-|-" becomes "-|-" and then "-".
std::string WithoutSeparator(std::string text)
{
    for (std::size_t at; (at = text.find(kSeparator)) != std::string::npos;)
        text.replace(at, kSeparator.size(), "-");
    return text;
}

/// Reads "scrp 2 15 1000 9", "iscr" or "rscr" at a position, which moves past it. Nothing, and the position stays,
/// when there is none.
std::optional<ScriptScope> ReadScope(std::string_view text, std::size_t& position)
{
    // Reads on a copy, so that a failure halfway leaves the caller's position alone.
    std::size_t end = position;
    const std::string_view word = ReadTokenFromLine(text, end, kWhiteSpace);
    ScriptScope scope;
    if (EqualsNoCase(word, "scrp")) {
        const std::optional<ScriptKey> key = ReadKeyFromLine(text, end, kWhiteSpace);
        if (!key)
            return std::nullopt;
        scope = {ScriptSectionKind::Event, *key};
    } else if (EqualsNoCase(word, "rscr")) {
        scope.kind = ScriptSectionKind::Remove;
    } else if (!EqualsNoCase(word, "iscr")) {
        return std::nullopt;
    }
    position = end;
    return scope;
}

std::optional<VarMeta> ParseNamed(std::string_view keyword, std::string_view rest)
{
    rest = Trim(rest);
    const std::optional<std::string> name = TakeQuotedName(rest);
    if (!name)
        return std::nullopt;
    VarMeta meta = DescribeNamed(keyword, *name);
    const std::size_t separator = rest.find(kSeparator);
    if (separator != std::string_view::npos)
        meta.description = Trim(rest.substr(separator + kSeparator.size()));
    return meta;
}

} // namespace

// Accepts two digits after "va", "ov" or "mv", as in "va07", and one digit after "var" or "obv",
// as in "var3". The third byte decides which form to test.
bool IsVariableName(std::string_view word)
{
    if (word.size() != 4 || !IsDigit(word[3]))
        return false;
    const std::string_view start = word.substr(0, 2);
    if (IsDigit(word[2]))
        return EqualsNoCase(start, "va") || EqualsNoCase(start, "ov") || EqualsNoCase(start, "mv");
    return EqualsNoCase(word.substr(0, 3), "var") || EqualsNoCase(word.substr(0, 3), "obv");
}

// Looks at the first three bytes only, so the word should have passed `IsVariableName` before.
// "va07" and "var3" belong to the script; "ov", "mv" and "obv" names to the object.
VarScope IndexedVarScope(std::string_view word)
{
    const bool isOfScript =
        word.size() >= 3 && EqualsNoCase(word.substr(0, 2), "va") && (IsDigit(word[2]) || ToLower(word[2]) == 'r');
    return isOfScript ? VarScope::Script : VarScope::Object;
}

bool IsNamedKeyword(std::string_view word, const CAOSSyntax& syntax)
{
    const CAOSCommandInfo* info = syntax.FindValueInfo(word);
    return info && info->type == CAOSTokenType::Variable && (info->paramTypes == "m" || info->paramTypes == "s");
}

Keywords NamedKeywords(const CAOSSyntax& syntax)
{
    Keywords keywords;
    for (const std::string& name : syntax.AllNames()) {
        if (IsNamedKeyword(name, syntax))
            keywords.insert(name);
    }
    return keywords;
}

// Adds the name without escaping it, so backslashes must still be in it, as `TakeQuotedName`
// leaves them.
std::string MakeNamedKey(std::string_view keyword, std::string_view name)
{
    return std::string(keyword) + " \"" + std::string(name) + '"';
}

// The keyword is put in lower case but the name is not: names that differ in case get different
// keys.
VarMeta DescribeNamed(std::string_view keyword, std::string_view name)
{
    VarMeta meta;
    meta.keyword = ToLower(keyword);
    meta.name = name;
    meta.key = MakeNamedKey(meta.keyword, name);
    return meta;
}

VarMeta DescribeIndexed(std::string_view variable, const std::optional<ScriptScope>& script)
{
    VarMeta meta;
    meta.variable = ToLower(variable);
    meta.script = script;
    // The scope in front keeps "va00" of one script apart from "va00" of another. An object's
    // variable has the bare key "ov00".
    meta.key = script ? ScriptScopeKey(*script) + ' ' + meta.variable : meta.variable;
    return meta;
}

std::optional<VarMeta> DescribeWord(std::string_view word, int line, std::span<const ScriptSpan> scripts)
{
    if (!IsVariableName(word))
        return std::nullopt;
    if (IndexedVarScope(word) != VarScope::Script)
        return DescribeIndexed(word, std::nullopt);
    const int script = FindScriptSpan(scripts, line);
    // A script variable on a line outside all scripts has no scope to belong to, so it gets no
    // description.
    return script < 0 ? std::nullopt : std::optional(DescribeIndexed(word, scripts[static_cast<std::size_t>(script)]));
}

std::string FormatVarMetaLine(const VarMeta& meta)
{
    std::string line = "*#VAR " + meta.key;
    // A named variable is written without a chunk name, as `ParseNamed` doesn't read one.
    if (!meta.IsNamed() && !meta.chunkName.empty())
        line += ' ' + WithoutSeparator(meta.chunkName);
    // The description may contain the separator, since the reader splits at the first one only.
    return OnOneLine(line + " -|- " + meta.description);
}

std::optional<VarMeta> ParseVarMetaLine(std::string_view line, const Keywords& keywords)
{
    std::string_view body = Trim(line);
    if (!body.starts_with("*#"))
        return std::nullopt;
    body.remove_prefix(2);
    if (!EqualsNoCase(TakeWord(body), "var"))
        return std::nullopt;

    // A quoted name may hold anything, so it is read before the separator is looked for.
    std::size_t position = 0;
    const std::string first = ToLower(ReadTokenFromLine(body, position, kWhiteSpace));
    if (keywords.contains(first))
        return ParseNamed(first, body.substr(position));

    const std::size_t separator = body.find(kSeparator);
    const std::string_view head = body.substr(0, separator);
    position = 0;
    const std::optional<ScriptScope> script = ReadScope(head, position);
    const std::string_view variable = ReadTokenFromLine(head, position, kWhiteSpace);
    // A scope in front of an object variable, as in "iscr ov00", is refused, because
    // `DescribeWord` would never build such a key.
    if (!IsVariableName(variable) || (script && IndexedVarScope(variable) != VarScope::Script))
        return std::nullopt;
    VarMeta meta = DescribeIndexed(variable, script);
    // What stands between the variable and the separator is the chunk name, empty if there is
    // nothing.
    meta.chunkName = Trim(head.substr(position));
    if (separator != std::string_view::npos)
        meta.description = Trim(body.substr(separator + kSeparator.size()));
    return meta;
}

std::vector<VarMeta> ParseVarMeta(std::string_view text, const Keywords& keywords)
{
    std::vector<VarMeta> all;
    std::set<std::string> keys;
    int number = 0;
    for (const std::string_view line : SplitLines(text)) {
        std::optional<VarMeta> meta = ParseVarMetaLine(line, keywords);
        // The first line for a key wins; later ones are dropped.
        if (meta && keys.insert(meta->key).second) {
            meta->line = number;
            all.push_back(std::move(*meta));
        }
        ++number;
    }
    return all;
}

std::map<std::string, Definition> ParseDefinitions(std::string_view text)
{
    std::map<std::string, Definition> definitions;
    // Starts at -1 because the count goes up at the top of the loop, before the jumps to the next
    // line. The first line is 0, as in `ParseVarMeta`.
    int number = -1;
    for (const std::string_view line : SplitLines(text)) {
        ++number;
        std::string_view rest = Trim(line);
        if (!rest.starts_with('*'))
            continue;
        rest = Trim(rest.substr(1));
        const std::string name = ToLower(TakeWord(rest));
        // The sign or blank must follow the name at once, so "* va00, va01" defines nothing. A
        // bare "* va00" fails too, as nothing is found in an empty rest.
        if (!IsVariableName(name) || rest.find_first_of(" \t-=:") != 0)
            continue;
        rest = Trim(rest);
        // Removes one sign only: "* va00 = -1 if unset" gives "-1 if unset".
        if (rest.find_first_of("-=:") == 0)
            rest = Trim(rest.substr(1));
        if (!rest.empty())
            definitions.try_emplace(name, Definition{name, std::string(rest), number});
    }
    return definitions;
}

} // namespace VariableDescriptions
