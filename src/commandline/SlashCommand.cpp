#include "commandline/SlashCommand.h"

#include "core/TextUtil.h"

namespace {

constexpr bool IsSeparator(char c)
{
    return kBlanksAndLineEnds.find(c) != std::string_view::npos;
}

template<typename Text>
std::string Join(std::span<const SlashWord> words, Text SlashWord::*text)
{
    std::string joined;
    for (const SlashWord& word : words) {
        if (&word != &words.front())
            joined += ' ';
        joined += word.*text;
    }
    return joined;
}

} // namespace

std::vector<SlashWord> SplitSlashCommand(std::string_view line)
{
    std::vector<SlashWord> words;
    std::size_t start = 0;
    while ((start = line.find_first_not_of(kBlanksAndLineEnds, start)) != std::string_view::npos) {
        SlashWord word;
        bool isQuoted = false;
        std::size_t end = start;
        for (; end < line.size() && (isQuoted || !IsSeparator(line[end])); ++end) {
            if (line[end] == '"')
                isQuoted = !isQuoted;
            else
                word.text += line[end];
        }
        word.typed = line.substr(start, end - start);
        words.push_back(std::move(word));
        start = end;
    }
    return words;
}

std::string JoinWords(std::span<const SlashWord> words)
{
    return Join(words, &SlashWord::text);
}

std::string JoinTypedWords(std::span<const SlashWord> words)
{
    return Join(words, &SlashWord::typed);
}

std::string FillSnippet(std::string_view text, std::span<const SlashWord> arguments)
{
    std::string filled;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char next = text[i] == '%' && i + 1 < text.size() ? text[i + 1] : '\0';
        if (next == '%') {
            filled += '%';
        } else if (next == '*') {
            filled += JoinWords(arguments);
        } else if (next >= '1' && next <= '9') {
            const auto number = static_cast<std::size_t>(next - '1');
            filled += number < arguments.size() ? arguments[number].text : std::string();
        } else {
            filled += text[i];
            continue;
        }
        ++i;
    }
    return filled;
}
