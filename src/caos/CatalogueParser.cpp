#include "caos/CatalogueParser.h"

#include "caos/DataText.h"
#include "caos/ScriptLines.h"
#include "core/MachineConfig.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <optional>

namespace {

constexpr std::string_view kDigits = "0123456789";

using Lexer = CatalogueParser::Lexer;
using TokenKind = Lexer::TokenKind;

/// A tag or array of a catalogue: its header, and how far its strings have been read.
struct Block
{
    std::string name;
    bool isCategoryArray = false;
    bool overrides = false;
    int stringsRead = 0;
};

/// Reads what follows the word TAG or ARRAY.
bool ReadHeader(Lexer& lexer, bool isArray, Block& block)
{
    block = {};
    std::string token;
    TokenKind kind = lexer.GetToken(token);
    if (kind == TokenKind::Word) {
        if (token != "OVERRIDE")
            return false;
        block.overrides = true;
        kind = lexer.GetToken(token);
    }
    if (kind != TokenKind::String)
        return false;
    block.name = token;
    block.isCategoryArray = isArray && token == "Agent Categories";
    return !isArray || lexer.GetToken(token) == TokenKind::Number;
}

template<typename Names>
void Store(Names& names, const typename Names::key_type& key, const std::string& name, bool overrides)
{
    const auto [entry, isNew] = names.try_emplace(key, name);
    if (!isNew && overrides)
        entry->second = name;
}

bool TakeNumber(std::string_view& text, int& number)
{
    const std::size_t length = std::min(text.find_first_not_of(kDigits), text.size());
    const bool valid = TryParseInt(text.substr(0, length), number);
    text.remove_prefix(length);
    return valid;
}

bool TakePrefix(std::string_view& text, std::string_view prefix)
{
    if (!text.starts_with(prefix))
        return false;
    text.remove_prefix(prefix.size());
    return true;
}

/// The character that a backslash and `c` stand for, or nothing.
std::optional<char> Unescape(char c)
{
    switch (c) {
    case '"':
    case '\'':
    case '\\':
        return c;
    case '0':
        return '\0';
    case 'n':
        return '\n';
    case 'r':
        return '\r';
    case 't':
        return '\t';
    default:
        return std::nullopt;
    }
}

} // namespace

bool CatalogueParser::Lexer::SkipBlanksAndComments()
{
    while ((m_position = m_text.find_first_not_of(kWhiteSpace, m_position)) != std::string_view::npos) {
        if (m_text[m_position] != '#' && m_text[m_position] != '*')
            return true;
        m_position = std::min(m_text.find('\n', m_position), m_text.size());
    }
    m_position = m_text.size();
    return false;
}

CatalogueParser::Lexer::TokenKind CatalogueParser::Lexer::ReadString(std::string& out)
{
    out.clear();
    while (++m_position < m_text.size()) {
        const char c = m_text[m_position];
        if (c == '"') {
            ++m_position;
            return TokenKind::String;
        }
        if (c == '\n')
            return TokenKind::Error;
        if (c != '\\') {
            out += c;
            continue;
        }
        const std::optional<char> escaped = ++m_position < m_text.size() ? Unescape(m_text[m_position]) : std::nullopt;
        if (!escaped)
            return TokenKind::Error;
        out += *escaped;
    }
    return TokenKind::Error;
}

CatalogueParser::Lexer::TokenKind CatalogueParser::Lexer::GetToken(std::string& out)
{
    if (!SkipBlanksAndComments())
        return TokenKind::End;
    if (m_text[m_position] == '"')
        return ReadString(out);

    const std::size_t start = m_position;
    const bool isNumber = kDigits.find(m_text[start]) != std::string_view::npos;
    const auto belongs = [&](char c) {
        return isNumber ? kDigits.find(c) != std::string_view::npos : c >= '!' && c <= '~';
    };
    while (m_position < m_text.size() && belongs(m_text[m_position]))
        ++m_position;
    out = m_text.substr(start, m_position - start);
    if (out.empty())
        return TokenKind::Error;
    return isNumber ? TokenKind::Number : TokenKind::Word;
}

bool CatalogueParser::ParseAgentHelpTag(std::string_view name, int& family, int& genus, int& species)
{
    return TakePrefix(name, "Agent Help ") && TakeNumber(name, family) && TakePrefix(name, " ") &&
           TakeNumber(name, genus) && TakePrefix(name, " ") && TakeNumber(name, species) && name.empty();
}

bool CatalogueParser::ParseFile(const std::filesystem::path& path, ClassifierNames::SpeciesNames& speciesNames,
                                ClassifierNames::CategoryNames* categoryNames)
{
    const std::optional<std::string> text = ReadDataText(path);
    return text && ParseText(*text, speciesNames, categoryNames);
}

bool CatalogueParser::ParseText(std::string_view text, ClassifierNames::SpeciesNames& speciesNames,
                                ClassifierNames::CategoryNames* categoryNames)
{
    Lexer lexer(text);
    Block block;
    std::string token;
    for (TokenKind kind = lexer.GetToken(token); kind != TokenKind::End; kind = lexer.GetToken(token)) {
        if (kind == TokenKind::Number || kind == TokenKind::Error)
            return false;
        if (kind == TokenKind::Word) {
            if ((token == "TAG" || token == "ARRAY") && !ReadHeader(lexer, token == "ARRAY", block))
                return false;
            continue;
        }
        int family = 0;
        int genus = 0;
        int species = 0;
        if (block.stringsRead == 0 && ParseAgentHelpTag(block.name, family, genus, species))
            // A tree gives all its rows the height of the highest one.
            Store(speciesNames, {family, genus, species}, OnOneLine(token), block.overrides);
        if (block.isCategoryArray && categoryNames)
            Store(*categoryNames, block.stringsRead, token, block.overrides);
        ++block.stringsRead;
    }
    return true;
}

std::vector<std::filesystem::path>
CatalogueParser::FindDirectoriesFromBootstrap(const std::filesystem::path& bootstrapPath)
{
    const bool endsWithSeparator = bootstrapPath.has_relative_path() && !bootstrapPath.has_filename();
    const std::filesystem::path bootstrap = endsWithSeparator ? bootstrapPath.parent_path() : bootstrapPath;
    const std::filesystem::path candidates[] = {bootstrap, bootstrap.parent_path()};

    std::error_code failure;
    for (const std::filesystem::path& game : candidates) {
        const std::filesystem::path file = game / "machine.cfg";
        if (game.empty() || !std::filesystem::is_regular_file(file, failure))
            continue;
        const MachineConfig config = ReadMachineConfigFile(file).value_or(MachineConfig());
        auto directories = MachineDirectories(config, "Catalogue Directory", game);
        if (!directories.empty())
            return directories;
        break;
    }
    for (const std::filesystem::path& game : candidates) {
        if (!game.empty() && std::filesystem::is_directory(game / "Catalogue", failure))
            return {game / "Catalogue"};
    }
    return {};
}
