#include "scriptorium/BootstrapText.h"

#include "caos/ScriptLines.h"
#include "caos/ScriptSection.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

/// A line, and the bytes that end it.
struct Line
{
    std::string_view text;
    std::string_view end;
};

std::vector<Line> ReadLines(std::string_view text)
{
    std::vector<Line> lines;
    for (;;) {
        const std::size_t end = text.find_first_of("\r\n");
        if (end == std::string_view::npos)
            break;
        const std::size_t length = text.substr(end, 2) == "\r\n" ? 2 : 1;
        lines.push_back({text.substr(0, end), text.substr(end, length)});
        text.remove_prefix(end + length);
    }
    lines.push_back({text, {}});
    return lines;
}

std::string_view UsualLineEnd(std::string_view file)
{
    const std::string_view end = ReadLines(file).front().end;
    return end.empty() ? "\n" : end;
}

/// The new text with the line ends that the old one has: some files have several kinds, and lines that nobody changed
/// stay as they are.
std::string WithLineEndsOf(std::string_view oldText, std::string_view newText, std::string_view usual)
{
    const std::vector<Line> before = ReadLines(oldText);
    const std::vector<Line> after = ReadLines(newText);
    const auto same = [](const Line& a, const Line& b) { return a.text == b.text; };
    const auto head = static_cast<std::size_t>(std::ranges::mismatch(after, before, same).in1 - after.begin());
    const auto tail = static_cast<std::size_t>(
        std::mismatch(after.rbegin(), after.rend(), before.rbegin(), before.rend(), same).first - after.rbegin());

    std::string result;
    for (std::size_t i = 0; i < after.size(); ++i) {
        const std::size_t left = after.size() - i;
        const std::string_view own = i < head       ? before[i].end
                                     : left <= tail ? before[before.size() - left].end
                                                    : std::string_view();
        result.append(after[i].text).append(left == 1 ? std::string_view() : own.empty() ? usual : own);
    }
    return result;
}

/// The text without the blanks, commas and empty lines at its end. Those of a comment are part of that.
std::string_view TrimScript(std::string_view text)
{
    const std::size_t end = TrimEnd(text, kWhiteSpaceAndCommas).size();
    const std::size_t line = text.substr(0, end).find_last_of("\r\n") + 1;
    const std::string_view last = text.substr(line, text.find_first_of("\r\n", end) - line);
    const std::vector<CAOSToken> tokens = TokenizeCAOS(last);
    const bool isComment = !tokens.empty() && tokens.back().kind == CAOSToken::Comment;
    return text.substr(0, isComment ? line + tokens.back().End() : end);
}

/// The code of a file: of all install scripts, of all remove scripts and of each event script. Comments, line breaks
/// and what ends the scripts aren't code.
std::vector<std::string> ReadCode(std::span<const CAOSToken> tokens)
{
    std::vector<std::string> code(2);
    for (const ScriptRange& range : FindScriptRanges(tokens)) {
        if (range.kind == ScriptSectionKind::Event)
            code.push_back(ToString(range.key));
        std::string& script = range.kind == ScriptSectionKind::Event     ? code.back()
                              : range.kind == ScriptSectionKind::Install ? code[0]
                                                                         : code[1];
        for (std::size_t i = range.body; i < range.end; ++i) {
            if (!tokens[i].IsGap() && !tokens[i].IsWord("endm"))
                script.append("\n").append(tokens[i].text);
        }
    }
    return code;
}

/// Whether two versions of a file have the same code but for one event script each, given by its number; -1 for none.
bool AgreeButFor(std::string_view before, int eventBefore, std::string_view after, int eventAfter)
{
    // While a quote is missing in one of them, both are read line by line.
    const LineBreaks lineBreaks = std::max(FindLineBreaks(before), FindLineBreaks(after));
    const auto readOthers = [&](std::string_view file, int event) {
        std::vector<std::string> code = ReadCode(TokenizeCAOS(file, lineBreaks));
        if (event >= 0 && event + 2 < std::ssize(code))
            code.erase(code.begin() + event + 2);
        return code;
    };
    return readOthers(before, eventBefore) == readOthers(after, eventAfter);
}

/// A text with only one script.
struct OnlyScript
{
    ScriptKey key;
    std::string preamble; ///< the comments above it, each on its line
    std::string_view header;
    std::string body;
    std::string_view closing;
};

/// The comments of a text without code, ending with a line feed and without blank lines around them. Nothing when the
/// text has code.
std::optional<std::string> ReadComments(std::string_view text)
{
    if (!TokenizeCode(text).empty())
        return std::nullopt;
    text = TrimScript(text);
    text.remove_prefix(text.find_last_of('\n', text.find('*')) + 1);
    return std::string(text) + (text.empty() ? "" : "\n");
}

std::optional<OnlyScript> ReadOnlyScript(std::string_view text)
{
    const std::vector<ScriptBlock> blocks = FindScriptBlocks(text);
    if (blocks.size() != 1)
        return std::nullopt;
    const ScriptBlock& script = blocks[0];
    const std::optional<std::string> above = ReadComments(text.substr(0, script.start + script.preamble.size()));
    const std::optional<std::string> below = ReadComments(text.substr(script.End()));
    if (!above || !below)
        return std::nullopt;
    std::string body(script.body);
    if (!below->empty()) {
        // After the "endm" the comments would belong to the next script of the file.
        const std::string_view before = body.empty() ? script.header : std::string_view(body);
        body += (before.ends_with('\n') ? "" : "\n") + *below;
    }
    return OnlyScript{script.key, *above, script.header, std::move(body), script.closing};
}

/// Ends a script, with an "endm" of its own if it hasn't any. No line end follows.
std::string WithEnd(std::string script, std::string_view closing)
{
    if (closing.empty())
        return std::string(TrimScript(script)) + "\nendm";
    return std::string(TrimScript(script.append(closing)));
}

/// Whether an "endm" stands first on a text's first line.
bool BeginsWithEnd(std::string_view text)
{
    const std::vector<CAOSToken> code = TokenizeCode(text.substr(0, text.find_first_of("\r\n")));
    return !code.empty() && code.front().IsWord("endm");
}

/// The start of the blank line that ends a text; the text's end when its last line isn't blank.
std::size_t FindLastBlankLine(std::string_view text)
{
    const std::vector<Line> lines = ReadLines(text);
    if (lines.size() < 2 || !lines.back().text.empty())
        return text.size();
    const Line& last = lines[lines.size() - 2];
    return Trim(last.text).empty() ? text.size() - last.text.size() - last.end.size() : text.size();
}

/// Whether a file's script with this key reads like this, but for more comments above.
bool HasScript(std::string_view file, const ScriptKey& key, const std::string& script)
{
    const std::vector<ScriptBlock> blocks = FindScriptBlocks(file);
    const ScriptBlock* block = FindScriptBlock(blocks, key);
    return block && ReadScript(*block).ends_with(script + '\n');
}

bool HaveSameBlocks(std::string_view a, std::string_view b)
{
    return std::ranges::equal(FindScriptBlocks(a), FindScriptBlocks(b), [](const ScriptBlock& x, const ScriptBlock& y) {
        return x.preamble == y.preamble && x.header == y.header && x.body == y.body && x.closing == y.closing;
    });
}

} // namespace

std::string ReadScript(const ScriptBlock& block)
{
    std::string script(block.preamble);
    script.append(block.header).append(block.body);
    return WithLineFeeds(WithEnd(std::move(script), block.closing)) + '\n';
}

std::optional<ScriptKey> FindOnlyScript(std::string_view text)
{
    const std::optional<OnlyScript> script = ReadOnlyScript(text);
    return script ? std::optional(script->key) : std::nullopt;
}

std::optional<std::string> ReplaceScript(std::string_view file, const ScriptKey& key, std::string_view text)
{
    const std::string newText = WithLineFeeds(text);
    const std::optional<OnlyScript> script = ReadOnlyScript(newText);
    const std::vector<ScriptBlock> blocks = FindScriptBlocks(file);
    const ScriptBlock* old = FindScriptBlock(blocks, key);
    if (!script || !old)
        return std::nullopt;

    std::string newScript = script->preamble;
    newScript += script->key == key ? std::string(script->header) : WithLineFeeds(TrimScript(old->header)) + '\n';
    newScript += script->body;
    // An "endm" that also ends the script above stays where it is.
    const bool isClosedBelow = old->closing.empty() && BeginsWithEnd(file.substr(old->End()));
    const std::string whole = WithEnd(newScript, isClosedBelow ? std::string_view() : script->closing);

    const std::string_view oldScript = TrimScript(file.substr(old->start, old->End() - old->start));
    std::string result(file.substr(0, old->start));
    const bool hasLines = oldScript.find_first_of("\r\n") != std::string_view::npos;
    result += WithLineEndsOf(oldScript, isClosedBelow ? TrimScript(newScript) : whole,
                             UsualLineEnd(hasLines ? oldScript : file));
    result += file.substr(old->start + oldScript.size());

    const auto number = static_cast<int>(old - blocks.data());
    if (!HasScript(result, key, whole) || !AgreeButFor(file, number, result, number))
        return std::nullopt;
    return result;
}

std::optional<std::string> RemoveScript(std::string_view file, const ScriptKey& key)
{
    const std::vector<ScriptBlock> blocks = FindScriptBlocks(file);
    const ScriptBlock* block = FindScriptBlock(blocks, key);
    if (!block)
        return std::nullopt;
    const std::string_view above = file.substr(0, block->start);
    const std::string_view below = file.substr(block->End());
    std::string result = std::string(above) + std::string(below);
    if (!AgreeButFor(file, static_cast<int>(block - blocks.data()), result, -1))
        return std::nullopt;

    // The blank line stays where it keeps a comment from becoming that of the next script.
    std::string shorter = std::string(above.substr(0, FindLastBlankLine(above))) + std::string(below);
    return HaveSameBlocks(result, shorter) ? std::move(shorter) : std::move(result);
}

std::optional<std::string> AddScript(std::string_view file, std::string_view text)
{
    const std::string newText = WithLineFeeds(text);
    const std::optional<OnlyScript> script = ReadOnlyScript(newText);
    if (!script)
        return std::nullopt;
    const std::string_view lineEnd = UsualLineEnd(file);
    std::string result(file);
    if (!file.empty())
        result.append(file.ends_with('\n') || file.ends_with('\r') ? "" : lineEnd).append(lineEnd);

    std::string newScript = script->preamble;
    const bool hasComment = script->header.find('*') != std::string_view::npos;
    newScript += hasComment ? std::string(TrimScript(script->header)) : "scrp " + ToString(script->key);
    newScript.append("\n").append(script->body);
    newScript = WithEnd(std::move(newScript), script->closing);
    result.append(WithLineEndsOf({}, newScript, lineEnd)).append(lineEnd);

    const auto number = static_cast<int>(FindScriptBlocks(file).size());
    if (!HasScript(result, script->key, newScript) || !AgreeButFor(file, -1, result, number))
        return std::nullopt;
    return result;
}
