#include "caos/HeaderValidator.h"

#include "core/TextUtil.h"

#include <algorithm>
#include <map>

namespace {

constexpr std::string_view kBlanks = " \t";
constexpr auto kNone = std::string_view::npos;

/// A name given hundreds of times would otherwise be reported once for each pair of its lines.
constexpr int kMostReportsPerName = 10;

/// Whether the text after "*#" is one of this program's own notes about a script.
bool IsScriptNote(std::string_view marked)
{
    const std::size_t start = std::min(marked.find_first_not_of(kBlanks), marked.size());
    const auto end = std::find_if_not(marked.begin() + start, marked.end(), IsLetter);
    const std::string_view word = marked.substr(start, end - marked.begin() - start);
    return EqualsNoCase(word, "class") || EqualsNoCase(word, "script") || EqualsNoCase(word, "var");
}

/// Whether the text after "*#" belongs to a line drawn with signs, such as *#########.
bool IsBanner(std::string_view marked)
{
    if (marked.find_first_not_of(kBlanks) == kNone)
        return false;
    return marked.front() == '#' ||
           std::none_of(marked.begin(), marked.end(), [](char c) { return IsLetter(c) || IsDigit(c); });
}

std::size_t FindUnquotedEquals(std::string_view directive)
{
    bool quoted = false;
    for (std::size_t i = 0; i < directive.size(); ++i) {
        if (directive[i] == '"')
            quoted = !quoted;
        else if (directive[i] == '=' && !quoted)
            return i;
    }
    return kNone;
}

/// The quote that closes the one at `open`; a backslash keeps the byte after it from doing so.
std::size_t FindClosingQuote(std::string_view text, std::size_t open)
{
    for (std::size_t i = open + 1; i < text.size(); ++i) {
        if (text[i] == '"')
            return i;
        if (text[i] == '\\')
            ++i;
    }
    return kNone;
}

} // namespace

void HeaderValidator::Scan(std::string_view text)
{
    m_errors.clear();
    m_nameDirectives.clear();
    m_firstLine = m_firstColumn = 0;

    for (int line = 1; !text.empty(); ++line) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view content = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (content.ends_with('\r'))
            content.remove_suffix(1);

        const std::size_t star = content.find_first_not_of(kBlanks);
        if (star == kNone)
            continue;
        if (content[star] != '*')
            break;
        if (content.substr(star, 2) == "*#")
            ReadDirective(content, star, line);
    }
}

void HeaderValidator::ReadDirective(std::string_view content, std::size_t star, int line)
{
    const std::string_view marked = content.substr(star + 2);
    if (IsScriptNote(marked) || IsBanner(marked))
        return;
    if (!HasDirectives()) {
        m_firstLine = line;
        m_firstColumn = static_cast<int>(star) + 1;
    }
    const std::size_t start = content.find_first_not_of(kBlanks, star + 2);
    if (start == kNone) {
        AddError(line, static_cast<int>(star) + 1, 2, "Empty " + m_tool + " directive");
        return;
    }

    const std::string_view directive = content.substr(start);
    const int column = static_cast<int>(start) + 1;
    const std::size_t equals = FindUnquotedEquals(directive);
    if (equals == kNone) {
        const std::size_t end = directive.find_first_of(kBlanks);
        Command command{line, column, directive.substr(0, end), std::nullopt};
        if (end != kNone)
            command.arguments = directive.substr(end);
        CheckCommand(command);
        return;
    }
    const std::string_view name = directive.substr(0, equals);
    const std::size_t value = std::min(directive.find_first_not_of(kBlanks, equals + 1), directive.size());
    CheckTag({line, column, name.substr(0, name.find_last_not_of(kBlanks) + 1), column + static_cast<int>(equals),
              column + static_cast<int>(value), directive.substr(value)});
}

void HeaderValidator::AddError(int line, int column, std::size_t length, std::string message)
{
    m_errors.push_back({line, column, static_cast<int>(length), std::move(message)});
}

void HeaderValidator::AddKeywordError(const Command& command, std::string message)
{
    AddError(command.line, command.column, command.keyword.size(), std::move(message));
}

void HeaderValidator::AddValueError(const Tag& tag, std::string message)
{
    AddError(tag.line, tag.valueColumn, tag.value.size(), std::move(message));
}

void HeaderValidator::AddHeaderError(const std::string& message)
{
    AddError(m_firstLine, m_firstColumn, 2, m_tool + ": " + message);
}

void HeaderValidator::ValidateCommandArgs(const Command& command)
{
    const std::string_view args = command.arguments.value_or("");
    const int column = command.column + static_cast<int>(command.keyword.size());
    std::size_t i = args.find_first_not_of(kBlanks);
    while (i != kNone) {
        if (args[i] != '"') {
            i = args.find_first_not_of(kBlanks, std::min(args.find_first_of(kBlanks, i), args.size()));
            continue;
        }
        const std::size_t close = FindClosingQuote(args, i);
        if (close == kNone) {
            AddError(command.line, column + static_cast<int>(i), args.size() - i, "Unterminated quoted string");
            return;
        }
        i = args.find_first_not_of(kBlanks, close + 1);
    }
}

bool HeaderValidator::CheckHasValue(const Tag& tag)
{
    if (tag.value.empty())
        AddError(tag.line, tag.equalsColumn, 1, "Tag value missing after '='");
    return !tag.value.empty();
}

void HeaderValidator::CheckQuoted(const Tag& tag)
{
    if (tag.value.starts_with('"') && FindClosingQuote(tag.value, 0) == kNone)
        AddValueError(tag, "Unterminated quoted string");
}

void HeaderValidator::AddNameDirective(const Command& command)
{
    m_nameDirectives.push_back({std::string(command.keyword), command.line});
    if (!command.arguments)
        AddKeywordError(command, Quoted(command.keyword) + " requires a name argument");
}

bool HeaderValidator::HasName(std::string_view keyword) const
{
    return std::any_of(m_nameDirectives.begin(), m_nameDirectives.end(),
                       [&](const NameDirective& name) { return EqualsNoCase(name.keyword, keyword); });
}

void HeaderValidator::CheckRepeatedNames()
{
    std::map<std::string, int> seen;
    for (const NameDirective& name : m_nameDirectives) {
        int& earlier = seen[ToLower(name.keyword)];
        for (int i = 0; i < earlier; ++i)
            AddError(name.line, 1, name.keyword.size(), "Duplicate " + Quoted(name.keyword) + " directive");
        earlier = std::min(earlier + 1, kMostReportsPerName);
    }
}

bool HeaderValidator::IsInteger(std::string_view value)
{
    if (value.starts_with('-'))
        value.remove_prefix(1);
    value = value.substr(0, value.find_last_not_of(kBlanks) + 1);
    return !value.empty() && std::all_of(value.begin(), value.end(), IsDigit);
}

std::string HeaderValidator::Quoted(std::string_view text)
{
    return "'" + std::string(text) + "'";
}
