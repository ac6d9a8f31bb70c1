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

/// The name between quotes at the start of a text, which then begins behind it. A backslash keeps the byte after it.
std::optional<std::string> TakeQuotedName(std::string_view& text)
{
    if (!text.starts_with('"'))
        return std::nullopt;
    for (std::size_t i = 1; i < text.size(); ++i) {
        if (text[i] == '"') {
            std::string name(text.substr(1, i - 1));
            text.remove_prefix(i + 1);
            return name;
        }
        if (text[i] == '\\')
            ++i;
    }
    return std::nullopt;
}

std::string WithoutSeparator(std::string text)
{
    for (std::size_t at; (at = text.find(kSeparator)) != std::string::npos;)
        text.replace(at, kSeparator.size(), "-");
    return text;
}

/// Reads "scrp 2 15 1000 9", "iscr" or "rscr" at a position, which moves behind it. Nothing, and the position stays,
/// when there is none.
std::optional<ScriptScope> ReadScope(std::string_view text, std::size_t& position)
{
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

std::optional<VarMeta> ParseNamed(std::string keyword, std::string_view rest)
{
    rest = Trim(rest);
    const std::optional<std::string> name = TakeQuotedName(rest);
    if (!name)
        return std::nullopt;
    VarMeta meta;
    meta.key = MakeNamedKey(keyword, *name);
    meta.keyword = std::move(keyword);
    meta.name = *name;
    const std::size_t separator = rest.find(kSeparator);
    if (separator != std::string_view::npos)
        meta.description = Trim(rest.substr(separator + kSeparator.size()));
    return meta;
}

} // namespace

bool IsVariableName(std::string_view word)
{
    if (word.size() != 4 || !IsDigit(word[3]))
        return false;
    const std::string_view start = word.substr(0, 2);
    if (IsDigit(word[2]))
        return EqualsNoCase(start, "va") || EqualsNoCase(start, "ov") || EqualsNoCase(start, "mv");
    return EqualsNoCase(word.substr(0, 3), "var") || EqualsNoCase(word.substr(0, 3), "obv");
}

VarScope IndexedVarScope(std::string_view word)
{
    const bool isOfScript =
        word.size() >= 3 && EqualsNoCase(word.substr(0, 2), "va") && (IsDigit(word[2]) || ToLower(word[2]) == 'r');
    return isOfScript ? VarScope::Script : VarScope::Object;
}

Keywords NamedKeywords(const CAOSSyntax& syntax)
{
    Keywords keywords;
    for (const std::string& name : syntax.AllNames()) {
        const CAOSCommandInfo* info = syntax.FindValueInfo(name);
        if (info && info->type == CAOSTokenType::Variable && (info->paramTypes == "m" || info->paramTypes == "s"))
            keywords.insert(name);
    }
    return keywords;
}

std::string MakeNamedKey(std::string_view keyword, std::string_view name)
{
    return std::string(keyword) + " \"" + std::string(name) + '"';
}

std::string FormatVarMetaLine(const VarMeta& meta)
{
    std::string line = "*#VAR " + meta.key;
    if (!meta.IsNamed() && !meta.chunkName.empty())
        line += ' ' + WithoutSeparator(meta.chunkName);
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
    std::string first = ToLower(ReadTokenFromLine(body, position, kWhiteSpace));
    if (keywords.contains(first))
        return ParseNamed(std::move(first), body.substr(position));

    const std::size_t separator = body.find(kSeparator);
    const std::string_view head = body.substr(0, separator);
    VarMeta meta;
    position = 0;
    meta.script = ReadScope(head, position);
    meta.variable = ToLower(ReadTokenFromLine(head, position, kWhiteSpace));
    if (!IsVariableName(meta.variable) || (meta.script && IndexedVarScope(meta.variable) != VarScope::Script))
        return std::nullopt;
    meta.key = meta.script ? ScriptScopeKey(*meta.script) + ' ' + meta.variable : meta.variable;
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
    int number = -1;
    for (const std::string_view line : SplitLines(text)) {
        ++number;
        std::string_view rest = Trim(line);
        if (!rest.starts_with('*'))
            continue;
        rest = Trim(rest.substr(1));
        const std::string name = ToLower(TakeWord(rest));
        if (!IsVariableName(name) || rest.find_first_of(" \t-=:") != 0)
            continue;
        rest = Trim(rest);
        if (rest.find_first_of("-=:") == 0)
            rest = Trim(rest.substr(1));
        if (!rest.empty())
            definitions.try_emplace(name, Definition{name, std::string(rest), number});
    }
    return definitions;
}

} // namespace VariableDescriptions
