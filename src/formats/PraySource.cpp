#include "formats/PraySource.h"

#include "core/GameText.h"
#include "core/TextUtil.h"
#include "formats/AgentIO.h"
#include "formats/AgentTables.h"
#include "formats/Fail.h"
#include "formats/Positions.h"

#include <charconv>
#include <limits>
#include <map>

namespace PraySource {

namespace {

enum class TokenKind
{
    End,
    String,
    Number,
    Word,
    Error, ///< the token's text is then what is wrong
};

constexpr bool IsSpace(char c)
{
    return c == ' ' || (c >= '\t' && c <= '\r');
}

constexpr bool IsWordCharacter(char c)
{
    return c > ' ' && c <= '~';
}

struct Escape
{
    char letter;
    char meaning;
};

/// The single quote needs no escape but may have one.
constexpr Escape kEscapes[] = {{'\\', '\\'}, {'"', '"'},  {'0', '\0'}, {'t', '\t'},
                               {'n', '\n'},  {'r', '\r'}, {'\'', '\''}};

class Lexer
{
public:
    explicit Lexer(std::string_view text) : m_text(text) {}

    /// The next token, after any comments.
    TokenKind Next(std::string& token)
    {
        TokenKind kind = ReadToken(token);
        while (kind == TokenKind::Word && token == "(-") {
            if (!SkipBlockComment())
                return Fail(token, "unterminated (- ... -) comment");
            kind = ReadToken(token);
        }
        return kind;
    }

    /// The line on which the last token ends, from 1.
    int Line() const { return m_line; }

private:
    bool AtEnd() const { return m_position == m_text.size(); }
    char Peek() const { return m_text[m_position]; }

    char Take()
    {
        const char c = m_text[m_position++];
        if (c == '\n')
            ++m_line;
        return c;
    }

    static TokenKind Fail(std::string& token, const char* message)
    {
        token = message;
        return TokenKind::Error;
    }

    /// A comment is made of tokens, so that its end can stand in a string without ending it.
    bool SkipBlockComment()
    {
        std::string token;
        for (;;) {
            const TokenKind kind = ReadToken(token);
            if (kind == TokenKind::End || kind == TokenKind::Error)
                return false;
            if (kind == TokenKind::Word && token == "-)")
                return true;
        }
    }

    void SkipSpaceAndLineComments()
    {
        while (!AtEnd() && (IsSpace(Peek()) || Peek() == '#' || Peek() == '*')) {
            if (!IsSpace(Take()))
                while (!AtEnd() && Take() != '\n')
                    ;
        }
    }

    TokenKind ReadToken(std::string& token)
    {
        token.clear();
        SkipSpaceAndLineComments();
        if (AtEnd())
            return TokenKind::End;
        const char first = Take();
        if (first == '"')
            return ReadString(token);
        if (!IsWordCharacter(first))
            return Fail(token, "unexpected character");
        token = first;
        const bool isNumber = IsDigit(first);
        while (!AtEnd() && (isNumber ? IsDigit(Peek()) : IsWordCharacter(Peek())))
            token += Take();
        return isNumber ? TokenKind::Number : TokenKind::Word;
    }

    TokenKind ReadString(std::string& token)
    {
        while (!AtEnd() && Peek() != '\n') {
            const char c = Take();
            if (c == '"')
                return TokenKind::String;
            if (c != '\\') {
                token += c;
                continue;
            }
            const auto* escape = AtEnd() ? std::end(kEscapes) : std::ranges::find(kEscapes, Peek(), &Escape::letter);
            if (escape == std::end(kEscapes))
                return Fail(token, "unknown escape sequence in string");
            token += escape->meaning;
            Take();
        }
        return Fail(token, AtEnd() ? "unterminated string" : "unexpected end of line inside string");
    }

    std::string_view m_text;
    std::size_t m_position = 0;
    int m_line = 1;
};

/// The low half of a decimal number; one that is too large counts as the largest.
std::uint32_t ToTagValue(const std::string& digits)
{
    std::uint64_t value = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return static_cast<std::uint32_t>(result.ec == std::errc() ? value : std::numeric_limits<std::uint64_t>::max());
}

/// Reads the text token by token; always holds the one that comes next.
class Parser
{
public:
    Parser(std::string_view text, Document& document) : m_lexer(text), m_document(document) { Advance(); }

    bool Run()
    {
        if (m_kind == TokenKind::String) {
            m_document.language = m_token;
            Advance();
        }
        while (m_kind != TokenKind::End)
            if (!ReadItem())
                return false;
        return true;
    }

    bool SawInline() const { return m_sawInline; }
    wxString Error() const { return wxString::Format("PRAY source line %d: %s", m_lexer.Line(), m_error); }

private:
    void Advance() { m_kind = m_lexer.Next(m_token); }

    /// What the lexer found wrong comes before what was expected.
    bool Fail(const wxString& message)
    {
        m_error = m_kind == TokenKind::Error ? wxString(m_token) : message;
        return false;
    }

    bool ReadItem()
    {
        if (m_kind != TokenKind::Word)
            return Fail("expected 'group' or 'inline'");
        if (m_token == "inline")
            return SkipInline();
        if (m_token == "group")
            return ReadGroup();
        return Fail(wxString::Format("unexpected symbol '%s'; expected 'group' or 'inline'", DecodeGameText(m_token)));
    }

    bool SkipInline()
    {
        m_sawInline = true;
        for (int part = 0; part < 3; ++part) {
            Advance();
            if (m_kind == TokenKind::End || m_kind == TokenKind::Error)
                return Fail("unexpected end of file in 'inline' chunk");
        }
        Advance();
        return true;
    }

    bool ReadGroup()
    {
        Group group;
        Advance();
        if (m_kind != TokenKind::Word)
            return Fail("expected a 4-character chunk type after 'group'");
        if (m_token.size() != std::tuple_size_v<PrayFormat::ChunkType>)
            return Fail(wxString::Format("chunk type '%s' must be exactly 4 characters", DecodeGameText(m_token)));
        group.type = m_token;
        Advance();
        if (m_kind != TokenKind::String)
            return Fail("expected a quoted chunk name");
        group.name = m_token;
        Advance();
        while (m_kind == TokenKind::String)
            if (!ReadTag(group.tags))
                return false;
        m_document.groups.push_back(std::move(group));
        return true;
    }

    bool ReadTag(PrayFormat::PrayTagBlock& tags)
    {
        std::string name = m_token;
        Advance();
        if (m_kind == TokenKind::Number)
            tags.ints.emplace_back(std::move(name), ToTagValue(m_token));
        else if (m_kind == TokenKind::String)
            tags.strings.emplace_back(std::move(name), m_token);
        else if (m_kind == TokenKind::Word && m_token == "@")
            return Fail("'@ file' tag values are not supported in the in-editor PRAY source; use an inline value");
        else
            return Fail(wxString::Format("expected a number or string value for tag '%s'", DecodeGameText(name)));
        Advance();
        return true;
    }

    Lexer m_lexer;
    Document& m_document;
    TokenKind m_kind = TokenKind::End;
    std::string m_token;
    wxString m_error;
    bool m_sawInline = false;
};

void AppendQuoted(std::string& out, std::string_view value)
{
    out += '"';
    for (char c : value) {
        const auto* escape = c == '\'' ? std::end(kEscapes) : std::ranges::find(kEscapes, c, &Escape::meaning);
        if (escape == std::end(kEscapes))
            out += c;
        else
            (out += '\\') += escape->letter;
    }
    out += '"';
}

} // namespace

bool Parse(const std::string& text, Document& document, wxString& error, bool* sawInline)
{
    document = {};
    Parser parser(text, document);
    const bool parsed = parser.Run();
    if (!parsed)
        error = parser.Error();
    if (sawInline)
        *sawInline = parser.SawInline();
    return parsed;
}

std::string Emit(const Document& document)
{
    std::string out;
    AppendQuoted(out, document.language);
    out += "\n\n";
    for (const Group& group : document.groups) {
        out += "group " + group.type + ' ';
        AppendQuoted(out, group.name);
        out += '\n';
        for (const auto& [name, value] : group.tags.ints) {
            AppendQuoted(out, name);
            out += ' ' + std::to_string(value) + '\n';
        }
        for (const auto& [name, value] : group.tags.strings) {
            AppendQuoted(out, name);
            out += ' ';
            AppendQuoted(out, value);
            out += '\n';
        }
        out += '\n';
    }
    return out;
}

} // namespace PraySource

PraySource::Document DocToPraySource(const AgentDocument& document)
{
    PraySource::Document source;
    source.groups.reserve(document.blocks.size());
    for (const AgentBlock& block : document.blocks) {
        PraySource::Group& group = source.groups.emplace_back();
        group.type = PrayFormat::TypeText(AgentKindType(block.kind));
        group.name = block.name;
        SerializeAgentBlock(block, group.tags);
    }
    return source;
}

namespace {

bool MakeBlock(const PraySource::Group& group, AgentBlock& block, wxString& error)
{
    PrayFormat::ChunkType type{};
    const bool isType = group.type.size() == type.size();
    std::copy_n(group.type.begin(), isType ? type.size() : 0, type.begin());
    AgentBlockKind kind{};
    if (!isType || !AgentBlockKindFromTag(type, kind))
        return Fail(error, wxString::Format("Unknown agent chunk type '%s'.", DecodeGameText(group.type)));
    return ParseAgentTags(group.tags, kind, group.name, block, error);
}

} // namespace

bool ApplyPraySource(const PraySource::Document& source, AgentDocument& document, wxString& error)
{
    if (source.groups.empty())
        return Fail(error, "At least one agent must remain in the document.");

    const auto textOf = [](const PraySource::Group& group) { return PraySource::Emit({.groups = {group}}); };
    std::multimap<std::string, const AgentBlock*> unchanged;
    for (std::size_t i = 0; const PraySource::Group& group : DocToPraySource(document).groups)
        unchanged.emplace(textOf(group), &document.blocks[i++]);

    std::vector<AgentBlock> blocks;
    for (const PraySource::Group& group : source.groups) {
        if (const auto [kept, end] = unchanged.equal_range(textOf(group)); kept != end) {
            blocks.push_back(*kept->second);
            unchanged.erase(kept);
            continue;
        }
        const AgentBlock* before = ItemAt(document.blocks, static_cast<int>(blocks.size()));
        AgentBlock& block = blocks.emplace_back();
        if (!MakeBlock(group, block, error))
            return false;
        block.compressed = !before || before->compressed;
    }

    std::erase_if(document.order, [&](const AgentBlockOrderEntry& entry) {
        return entry.kind == AgentBlockOrderEntry::Agent && entry.index >= static_cast<int>(blocks.size());
    });
    document.blocks = std::move(blocks);
    return true;
}
