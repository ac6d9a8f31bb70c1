#include "caos/CAOSReference.h"
#include "caos/ParameterType.h"
#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

#include <algorithm>

namespace {

/// The text up to the next "@", which is passed over.
std::string_view TakeMarkedWord(std::string_view& text)
{
    const std::size_t end = std::min(text.find('@'), text.size());
    const std::string_view word = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return word;
}

/// Whether the "<" at the start may begin a tag of the help markup: a closing tag, <b>, <br>, <i>, <p> and the like.
bool MayBeTag(std::string_view text)
{
    return text.size() > 1 && std::string_view("/bip").find(ToLower(text[1])) != std::string_view::npos;
}

/// The length of the tag at the start when it is nothing but a name: "<br>", "</b>", "<br />"; otherwise 0.
std::size_t BareTagLength(std::string_view text)
{
    if (!MayBeTag(text))
        return 0;
    std::size_t i = text[1] == '/' ? 2 : 1;
    while (i < text.size() && IsLetter(text[i]))
        ++i;
    while (i < text.size() && text[i] == ' ')
        ++i;
    if (i < text.size() && text[i] == '/')
        ++i;
    return i < text.size() && text[i] == '>' ? i + 1 : 0;
}

/// How many tags of a help text count at most. The HTML parser of wxWidgets calls itself for each tag inside another,
/// and runs out of stack when there are thousands.
constexpr int kMaxTags = 1000;

/// Adds help text to HTML. Its tags stay tags, as long as some are left; any other "<" is shown.
void AppendHelp(std::string& html, std::string_view text, int& tagsLeft)
{
    while (!text.empty()) {
        const std::size_t sign = std::min(text.find('<'), text.size());
        html += text.substr(0, sign);
        text.remove_prefix(sign);
        if (text.empty())
            return;
        const std::size_t tag = BareTagLength(text);
        if (tag == 0)
            html += "&lt;";
        else if (tagsLeft-- > 0)
            html += text.substr(0, tag);
        text.remove_prefix(std::max<std::size_t>(tag, 1));
    }
}

void AppendType(std::string& html, std::string_view type)
{
    html.append(" <i>(").append(HtmlEscape(type)).append(")</i>");
}

} // namespace

std::string CAOSReference::CleanHelpMarkup(std::string_view text)
{
    std::string plain;
    plain.reserve(text.size());
    const std::size_t sizeWithoutTags = text.size() - (text.rfind('>') + 1);
    while (!text.empty()) {
        if (text[0] == '@') {
            text.remove_prefix(text.starts_with("@#") ? 2 : 1);
            plain += TakeMarkedWord(text);
            continue;
        }
        if (text[0] != '<' || !MayBeTag(text) || text.size() <= sizeWithoutTags) {
            plain += text[0];
            text.remove_prefix(1);
            continue;
        }
        const std::string_view tag = text.substr(0, text.find('>') + 1);
        if (EqualsNoCase(tag, "<br>") || EqualsNoCase(tag, "<br/>"))
            plain += "\n";
        else if (EqualsNoCase(tag, "<p>"))
            plain += "\n\n";
        text.remove_prefix(tag.size());
    }
    return plain;
}

std::string CAOSReference::FormatHelpAsHtml(std::string_view text, const LinkTest& isCommand,
                                            std::string_view linkPrefix)
{
    std::string html;
    html.reserve(text.size() * 2);
    int tagsLeft = kMaxTags;
    while (!text.empty()) {
        const std::size_t mark = std::min(text.find('@'), text.size());
        AppendHelp(html, text.substr(0, mark), tagsLeft);
        text.remove_prefix(mark);
        if (text.empty())
            break;

        const bool isReference = text.starts_with("@#");
        text.remove_prefix(isReference ? 2 : 1);
        const std::string_view word = TakeMarkedWord(text);
        const std::string name = ToLower(word);
        const bool isLink = isReference && isCommand(name);
        if (isLink)
            html.append("<a href=\"").append(linkPrefix).append(HtmlEscape(name)).append("\">");
        AppendHelp(html, word, tagsLeft);
        if (isLink)
            html += "</a>";
    }
    return html;
}

std::string CAOSReference::DescriptionToHtml(std::string_view description, const LinkTest& isCommand,
                                             std::string_view linkPrefix)
{
    if (description.find("<br>") != std::string_view::npos || description.find("<p>") != std::string_view::npos)
        return FormatHelpAsHtml(description, isCommand, linkPrefix);
    std::string html;
    for (const char c : HtmlEscape(description))
        html += c == '\n' ? std::string("<br>") : std::string(1, c);
    const bool hasReferences = description.find("@#") != std::string_view::npos;
    return hasReferences ? FormatHelpAsHtml(html, isCommand, linkPrefix) : html;
}

SyntaxParts SplitSyntax(std::string_view line, std::string_view name)
{
    SyntaxParts parts;
    std::size_t position = 0;
    auto commandWordsLeft = std::ranges::count(name, ' ') + 1;
    for (std::string_view word; !(word = ReadTokenFromLine(line, position, kWhiteSpace)).empty(); --commandWordsLeft) {
        if (commandWordsLeft > 0)
            parts.command.append(parts.command.empty() ? "" : " ").append(word);
        else
            parts.parameters.push_back(word);
    }
    return parts;
}

std::string FormatSyntaxHtml(std::string_view syntax, std::string_view name, std::string_view typeText,
                             std::string_view paramTypes, int highlight, std::string_view highlightColor)
{
    const SyntaxParts parts = SplitSyntax(syntax, name);
    if (parts.command.empty())
        return HtmlEscape(syntax);

    std::string html = HtmlEscape(parts.command);
    if (!typeText.empty())
        AppendType(html, typeText);

    const bool hasNames = parts.parameters.size() == paramTypes.size();
    for (std::size_t i = 0; i < paramTypes.size(); ++i) {
        const bool isHighlighted =
            !highlightColor.empty() && highlight >= 0 && i == static_cast<std::size_t>(highlight);
        if (isHighlighted)
            html.append("<font color=\"").append(highlightColor).append("\">");
        if (hasNames)
            html.append(" ").append(HtmlEscape(parts.parameters[i]));
        AppendType(html, GetTypeAsText(paramTypes[i]));
        if (isHighlighted)
            html += "</font>";
    }
    return html;
}

const char* GetTypeAsText(char letter)
{
    return GetParameterType(letter).name;
}

const char* TokenTypeToString(CAOSTokenType type)
{
    constexpr const char* kNames[] = {"unknown",  "command", "flow",   "rvalue",  "lvalue",
                                      "variable", "objref",  "prefix", "operator"};
    const auto index = static_cast<std::size_t>(type);
    return index < std::size(kNames) ? kNames[index] : kNames[0];
}
