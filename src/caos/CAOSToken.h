#pragma once

#include "core/TextUtil.h"

#include <span>
#include <string_view>
#include <vector>

/// One word, number, literal, comment, line break or sign of a script.
struct CAOSToken
{
    enum TokenKind : int
    {
        Word,       ///< command, keyword, variable or label
        Number,     ///< integer, decimal, %binary or 'c'; a placeholder of a snippet
        ByteString, ///< [ ... ]
        String,     ///< " ... "
        Comment,    ///< from * to the end of the line
        Newline,    ///< one line break, whatever its bytes; its text is "\n"
        Operator,   ///< < > = <= >= <> { }
        Other,      ///< any other single byte
    };

    TokenKind kind = Other;
    std::string_view text; ///< the token's bytes in the script, quotes, brackets and star included
    int line = 0;          ///< counted from 1; the line on which a literal of several lines ends
    int column = 0;        ///< the first byte's column, counted in bytes from 1
    std::size_t offset = 0;

    /// The offset of the first byte after the token.
    std::size_t End() const { return offset + text.size(); }

    /// Whether the token is this word, in any case.
    bool IsWord(std::string_view word) const { return kind == Word && EqualsNoCase(text, word); }

    /// Whether the token is a string without its closing quote or bracket.
    bool IsOpenString() const;

    /// Whether the games read over the token: comments and line breaks.
    bool IsGap() const { return kind == Comment || kind == Newline; }
};

enum class LineBreaks
{
    Separate,      ///< as in the games: statements and literals may go on over line breaks
    EndStatements, ///< as a reader expects: each line stands on its own, but for strings with a backslash at its end
    EndAll,        ///< these strings end there, too
};

/// What a percent sign may begin besides a binary number.
enum class Placeholders : bool
{
    None,
    OfSnippets, ///< %1 to %9, %* and %%, in texts for the command line; they can also stand within a word
};

/// Cuts a script into tokens, in order. Blanks, tabs and commas separate them. Never fails.
/// The tokens point into `text`, which must outlive them.
std::vector<CAOSToken> TokenizeCAOS(std::string_view text, LineBreaks lineBreaks = LineBreaks::Separate,
                                    Placeholders placeholders = Placeholders::None);

/// The same without comments and line breaks, which the games read over.
std::vector<CAOSToken> TokenizeCode(std::string_view text);

/// The first literal whose closing quote or bracket is missing; null when there is none. The quote or bracket of a
/// later literal may seem to close it: from there on, nothing is what it looks like.
const CAOSToken* FindOpenLiteral(std::span<const CAOSToken> tokens);
