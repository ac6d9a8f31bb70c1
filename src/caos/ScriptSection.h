#pragma once

#include "caos/CAOSToken.h"
#include "caos/ScriptKey.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum class ScriptSectionKind : int
{
    Install,
    Remove,
    Event,
};

/// One script of a source file.
struct ScriptSection
{
    ScriptSectionKind kind = ScriptSectionKind::Install;
    ScriptKey key;    ///< of an event script; zeros for the others
    std::string text; ///< as in the source, without the header and the closing "endm"
};

/// Cuts a source file into its scripts, in order. Code outside any script counts as install script. Never fails.
std::vector<ScriptSection> ParseScriptSections(std::string_view text);

/// How to read a file whose scripts are to be changed: as the game does, but line by line where a quote or bracket is
/// missing. Otherwise, what is open would take in the next scripts, or the rest of the file.
LineBreaks FindLineBreaks(std::string_view file);

/// The tokens of such a file.
std::vector<CAOSToken> TokenizeFile(std::string_view text);

/// Where one script stands among the tokens of its file. Together the scripts hold all tokens but the "endm"s between
/// them.
struct ScriptRange
{
    ScriptSectionKind kind = ScriptSectionKind::Install;
    ScriptKey key;         ///< of an event script; zeros for the others
    std::size_t first = 0; ///< its header, if it has one
    std::size_t body = 0;  ///< after the header
    std::size_t end = 0;   ///< after the body: at its "endm", at the next script or at the end of the file
    bool isClosed = false; ///< by an "endm"

    /// Code outside any script has none.
    bool HasHeader() const { return body > first; }
};

/// The scripts of a file, in order, as `ParseScriptSections` cuts them.
std::vector<ScriptRange> FindScriptRanges(std::span<const CAOSToken> tokens);

/// A word and the four whole numbers that follow it.
struct ScriptHeader
{
    ScriptKey key;
    std::size_t tokenCount = 0; ///< tokens that it takes, comments and line breaks between them included
};

/// Whether the token is the "scrp" of an event script, and not of "dde: scrp", which asks for a script's source.
bool BeginsEventScript(std::span<const CAOSToken> tokens, std::size_t index);

/// Reads the header that begins at the first of the tokens, if one does: a "scrp", or another word that takes a
/// script's key, such as "scrx".
std::optional<ScriptHeader> ReadScriptHeader(std::span<const CAOSToken> tokens, std::string_view word = "scrp");
