#include "caos/CAOSToken.h"
#include "ui/CAOSStyles.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr std::string_view kGaps = " \t\r\n";
constexpr std::size_t kLongestName = 64;

/// A "$" with what belongs to it.
struct DollarName
{
    std::size_t start;
    std::size_t end;
    CAOSStyle style;
    std::string_view replacement;
};

void Paint(std::string& styles, std::size_t start, std::size_t end, CAOSStyle style)
{
    std::memset(styles.data() + start, static_cast<int>(style), end - start);
}

DollarName ReadDollarName(std::string_view text, std::size_t start, const CommandLineWords& words)
{
    const std::string_view rest = text.substr(start + 1);
    if (rest.starts_with('$'))
        return {start, start + 2, CAOSStyle::Plain, {}}; // stands for the sign itself
    const auto length = static_cast<std::size_t>(std::ranges::find_if_not(rest, IsNameByte) - rest.begin());
    if (const auto match = words.MatchSubstitution(rest.substr(0, std::min(length, kLongestName))))
        return {start, start + 1 + match->nameLength, CAOSStyle::Substitution, match->replacement};
    return {start, start + 1 + length, CAOSStyle::Unknown, {}};
}

/// Paints the $names of a stretch of text. Inside a literal an unknown one is just text.
void PaintDollarNames(std::string& styles, std::string_view text, std::size_t start, std::size_t end, bool inLiteral,
                      const CommandLineWords& words)
{
    for (start = text.find('$', start); start < end; start = text.find('$', start)) {
        const DollarName name = ReadDollarName(text, start, words);
        if (name.style == CAOSStyle::Substitution || (name.style == CAOSStyle::Unknown && !inLiteral))
            Paint(styles, name.start, std::min(name.end, end), name.style);
        start = name.end;
    }
}

bool IsNumber(std::string_view text)
{
    const std::vector<CAOSToken> tokens = TokenizeCAOS(text);
    return tokens.size() == 1 && tokens[0].kind == CAOSToken::Number && !text.starts_with('\'');
}

std::string FindSlashCommandStyles(std::string_view text, std::size_t slash, const CommandLineWords& words)
{
    std::string styles(text.size(), '\0');
    const std::size_t nameEnd = std::min(text.find_first_of(kGaps, slash), text.size());
    const std::string_view name = text.substr(slash + 1, nameEnd - slash - 1);
    const bool isSnippet = !words.IsBuiltinCommand(name) && words.IsSnippet(name);
    Paint(styles, slash, nameEnd,
          isSnippet                      ? CAOSStyle::Snippet
          : words.IsBuiltinCommand(name) ? CAOSStyle::Builtin
                                         : CAOSStyle::Unknown);

    for (std::size_t start = text.find_first_not_of(kGaps, nameEnd); start < text.size();) {
        const bool isString = text[start] == '"';
        std::size_t end = std::min(text.find_first_of(isString ? "\"\r\n" : " \t\r\n\"", start + 1), text.size());
        if (isString && end < text.size() && text[end] == '"')
            ++end;
        if (isString || IsNumber(text.substr(start, end - start)))
            Paint(styles, start, end, isString ? CAOSStyle::String : CAOSStyle::Number);
        if (isSnippet)
            PaintDollarNames(styles, text, start, end, isString, words);
        start = text.find_first_not_of(kGaps, end);
    }
    return styles;
}

/// Styles CAOS as the game will see it, with every $name replaced, and carries the styles back to what was typed.
std::string FindEntryStyles(std::string_view text, const CAOSSyntax& syntax, const CommandLineWords& words)
{
    struct Piece
    {
        std::size_t start;
        std::size_t length;
        std::size_t expandedStart;
    };
    const std::vector<CAOSToken> tokens = TokenizeCAOS(text, LineBreaks::EndStatements, Placeholders::OfSnippets);
    std::vector<DollarName> names;
    std::vector<Piece> pieces;
    std::string expanded;
    std::size_t done = 0;
    const auto copyUntil = [&](std::size_t end) {
        pieces.push_back({done, end - done, expanded.size()});
        expanded += text.substr(done, end - done);
    };
    for (const CAOSToken& token : tokens) {
        if (token.text != "$" || token.offset < done)
            continue;
        const DollarName& name = names.emplace_back(ReadDollarName(text, token.offset, words));
        copyUntil(name.start);
        expanded += name.replacement;
        done = name.end;
    }
    copyUntil(text.size());

    const std::string expandedStyles = FindStyles(expanded, syntax, false, Placeholders::OfSnippets);
    std::string styles(text.size(), '\0');
    for (const Piece& piece : pieces)
        std::ranges::copy_n(expandedStyles.begin() + static_cast<std::ptrdiff_t>(piece.expandedStart),
                            static_cast<std::ptrdiff_t>(piece.length),
                            styles.begin() + static_cast<std::ptrdiff_t>(piece.start));
    for (const DollarName& name : names)
        Paint(styles, name.start, name.end, name.style);
    for (const CAOSToken& token : tokens) {
        if (token.kind == CAOSToken::String || token.kind == CAOSToken::ByteString)
            PaintDollarNames(styles, text, token.offset, token.End(), true, words);
    }
    return styles;
}

} // namespace

std::string FindCommandLineStyles(std::string_view text, const CAOSSyntax& syntax, const CommandLineWords& words)
{
    const std::size_t first = text.find_first_not_of(kGaps);
    return first < text.size() && text[first] == '/' ? FindSlashCommandStyles(text, first, words)
                                                     : FindEntryStyles(text, syntax, words);
}
