#include "caos/ScriptSection.h"

#include "core/TextUtil.h"

namespace {

class SectionReader
{
public:
    explicit SectionReader(std::string_view text) : m_text(text), m_tokens(TokenizeCAOS(text)) {}

    std::vector<ScriptSection> Read()
    {
        for (std::size_t i = 0; i < m_tokens.size(); ++i) {
            const CAOSToken& token = m_tokens[i];
            if (token.kind == CAOSToken::Newline)
                continue;
            if (token.IsWord("iscr")) {
                Begin(ScriptSectionKind::Install, {}, token);
            } else if (token.IsWord("rscr")) {
                Begin(ScriptSectionKind::Remove, {}, token);
            } else if (token.IsWord("endm")) {
                End(token);
            } else if (const auto header = ReadHeader(i)) {
                i += header->tokenCount - 1;
                Begin(ScriptSectionKind::Event, header->key, m_tokens[i]);
            } else {
                m_open.text += m_text.substr(m_copied, token.End() - m_copied);
                m_copied = token.End();
            }
        }
        Close();
        return std::move(m_sections);
    }

private:
    std::optional<ScriptHeader> ReadHeader(std::size_t index) const
    {
        return BeginsEventScript(m_tokens, index) ? ReadScriptHeader(std::span(m_tokens).subspan(index)) : std::nullopt;
    }

    /// Opens a section whose text follows the header's last token.
    void Begin(ScriptSectionKind kind, const ScriptKey& key, const CAOSToken& header)
    {
        Close();
        m_open = {kind, key, {}};
        m_inSection = true;
        m_copied = header.End();
    }

    /// An "endm" that closes nothing is left out, and the code around it stays together.
    void End(const CAOSToken& endm)
    {
        if (m_inSection)
            Close();
        m_copied = endm.End();
    }

    void Close()
    {
        m_open.text.erase(m_open.text.find_last_not_of(" \t\r\n\v\f") + 1);
        if (m_open.kind == ScriptSectionKind::Event || !m_open.text.empty())
            m_sections.push_back(std::move(m_open));
        m_open = {};
        m_inSection = false;
    }

    std::string_view m_text;
    std::vector<CAOSToken> m_tokens;
    std::vector<ScriptSection> m_sections;
    ScriptSection m_open;
    bool m_inSection = false;
    std::size_t m_copied = 0; ///< where the text that still has to go into a section begins
};

} // namespace

std::vector<ScriptSection> ParseScriptSections(std::string_view text)
{
    return SectionReader(text).Read();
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
