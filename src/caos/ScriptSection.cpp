#include "caos/ScriptSection.h"

#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <utility>

namespace {

/// Cuts a file's tokens into its scripts.
class RangeFinder
{
public:
    explicit RangeFinder(std::span<const CAOSToken> tokens) : m_tokens(tokens) {}

    std::vector<ScriptRange> Run()
    {
        for (std::size_t i = 0; i < m_tokens.size(); ++i) {
            if (m_tokens[i].IsWord("iscr")) {
                Begin(ScriptSectionKind::Install, {}, i, i + 1);
            } else if (m_tokens[i].IsWord("rscr")) {
                Begin(ScriptSectionKind::Remove, {}, i, i + 1);
            } else if (m_tokens[i].IsWord("endm")) {
                if (m_open.HasHeader())
                    Close(i);
            } else if (const auto header = ReadHeader(i)) {
                Begin(ScriptSectionKind::Event, header->key, i, i + header->tokenCount);
                i = m_open.body - 1;
            }
        }
        Add(m_tokens.size());
        return std::move(m_ranges);
    }

private:
    std::optional<ScriptHeader> ReadHeader(std::size_t index) const
    {
        return BeginsEventScript(m_tokens, index) ? ReadScriptHeader(m_tokens.subspan(index)) : std::nullopt;
    }

    void Begin(ScriptSectionKind kind, const ScriptKey& key, std::size_t header, std::size_t body)
    {
        Add(header);
        m_open = {kind, key, header, body, body, false};
    }

    void Close(std::size_t endm)
    {
        m_open.isClosed = true;
        Add(endm);
        m_open = {ScriptSectionKind::Install, {}, endm + 1, endm + 1, endm + 1, false};
    }

    void Add(std::size_t end)
    {
        m_open.end = end;
        if (m_open.HasHeader() || m_open.body < end)
            m_ranges.push_back(m_open);
    }

    std::span<const CAOSToken> m_tokens;
    std::vector<ScriptRange> m_ranges;
    ScriptRange m_open;
};

/// The text of a script without its header and end. An "endm" that closes nothing is left out.
std::string ReadText(std::string_view file, std::span<const CAOSToken> tokens, const ScriptRange& range)
{
    std::string text;
    std::size_t copied = range.body == 0 ? 0 : tokens[range.body - 1].End();
    for (std::size_t i = range.body; i < range.end; ++i) {
        const CAOSToken& token = tokens[i];
        if (token.kind == CAOSToken::Newline)
            continue;
        const bool isStrayEnd = token.IsWord("endm");
        // The line break in front of one stays, as it may end a comment.
        const bool isOnNewLine = i > 0 && tokens[i - 1].kind == CAOSToken::Newline;
        if (!isStrayEnd || isOnNewLine)
            text += file.substr(copied, (isStrayEnd ? token.offset : token.End()) - copied);
        copied = token.End();
    }
    return std::string(TrimEnd(text, kWhiteSpace));
}

bool BeginsScript(std::string_view line)
{
    const ScriptLine read = ReadScriptLine(line);
    return read.kind == ScriptLine::Install || read.kind == ScriptLine::Remove ||
           (read.kind == ScriptLine::Event && read.key);
}

/// Whether a script begins within a literal: nobody writes a text that long.
bool HidesScript(const CAOSToken& token)
{
    if (token.kind != CAOSToken::String && token.kind != CAOSToken::ByteString)
        return false;
    for (std::size_t lineBreak = token.text.find_first_of("\r\n"); lineBreak != std::string_view::npos;
         lineBreak = token.text.find_first_of("\r\n", lineBreak + 1))
    {
        const std::string_view rest = token.text.substr(lineBreak + 1);
        if (BeginsScript(rest.substr(0, rest.find_first_of("\r\n"))))
            return true;
    }
    return false;
}

LineBreaks FindLineBreaks(std::span<const CAOSToken> tokens)
{
    const bool isLiteralOpen = FindOpenLiteral(tokens) || std::ranges::any_of(tokens, HidesScript);
    return isLiteralOpen ? LineBreaks::EndAll : LineBreaks::Separate;
}

} // namespace

LineBreaks FindLineBreaks(std::string_view file)
{
    return FindLineBreaks(TokenizeCAOS(file));
}

std::vector<CAOSToken> TokenizeFile(std::string_view text)
{
    std::vector<CAOSToken> tokens = TokenizeCAOS(text);
    const LineBreaks lineBreaks = FindLineBreaks(tokens);
    return lineBreaks == LineBreaks::Separate ? tokens : TokenizeCAOS(text, lineBreaks);
}

std::vector<ScriptRange> FindScriptRanges(std::span<const CAOSToken> tokens)
{
    return RangeFinder(tokens).Run();
}

std::vector<ScriptSection> ParseScriptSections(std::string_view text)
{
    const std::vector<CAOSToken> tokens = TokenizeCAOS(text);
    std::vector<ScriptSection> sections;
    for (const ScriptRange& range : FindScriptRanges(tokens)) {
        std::string content = ReadText(text, tokens, range);
        if (range.kind == ScriptSectionKind::Event || !content.empty())
            sections.push_back({range.kind, range.key, std::move(content)});
    }
    return sections;
}

bool BeginsEventScript(std::span<const CAOSToken> tokens, std::size_t index)
{
    if (!tokens[index].IsWord("scrp"))
        return false;
    while (index > 0 && tokens[index - 1].IsGap())
        --index;
    return index == 0 || !tokens[index - 1].IsWord("dde:");
}

std::optional<ScriptHeader> ReadScriptHeader(std::span<const CAOSToken> tokens, std::string_view word)
{
    if (tokens.empty() || !tokens[0].IsWord(word))
        return std::nullopt;

    ScriptHeader header;
    header.tokenCount = 1;
    for (int* number : {&header.key.family, &header.key.genus, &header.key.species, &header.key.event}) {
        while (header.tokenCount < tokens.size() && tokens[header.tokenCount].IsGap())
            ++header.tokenCount;
        if (header.tokenCount == tokens.size() || !TryParseInt(tokens[header.tokenCount].text, *number))
            return std::nullopt;
        ++header.tokenCount;
    }
    return header;
}
