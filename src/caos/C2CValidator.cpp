#include "caos/C2CValidator.h"

#include "core/TextUtil.h"

#include <algorithm>

namespace {

constexpr auto kBothGames = GameVersion::Unknown;
constexpr auto kC1 = GameVersion::Creatures1;
constexpr auto kC2 = GameVersion::Creatures2;

enum class ValueKind
{
    Text,
    Date,
    Integer,
};

/// What is known of a tag or command: the only game that has it, and what a tag's value is.
struct Directive
{
    std::string_view name;
    GameVersion game = kBothGames;
    ValueKind value = ValueKind::Text;
};

constexpr Directive kTags[] = {
    {"expiry date", kBothGames, ValueKind::Date},
    {"last usage date", kC2, ValueKind::Date},
    {"creation time", kC2, ValueKind::Date},
    {"quantity available", kBothGames, ValueKind::Integer},
    {"quantity used", kC1, ValueKind::Integer},
    {"reuse interval", kC2, ValueKind::Integer},
    {"version", kC2, ValueKind::Integer},
    {"revision", kC2, ValueKind::Integer},
    {"agent description", kC2},
    {"author name", kC2},
    {"author email", kC2},
    {"author url", kC2},
    {"author comments", kC2},
    {"remover name", kC1},
};

constexpr Directive kFileCommands[] = {
    {"inst"}, {"link"}, {"rscr"}, {"depend", kC2}, {"attach", kC2}, {"include", kC2},
};

template<std::size_t N>
const Directive* Find(const Directive (&directives)[N], std::string_view name)
{
    const auto found = std::find_if(std::begin(directives), std::end(directives),
                                    [&](const Directive& directive) { return EqualsNoCase(directive.name, name); });
    return found == std::end(directives) ? nullptr : found;
}

/// What is wrong with a directive that only the other game has; empty when nothing is.
std::string WrongGameMessage(const Directive* directive, GameVersion nameGame)
{
    if (!directive || directive->game == kBothGames || nameGame == GameVersion::Unknown || directive->game == nameGame)
        return {};
    return directive->game == kC2 ? " is a C2-only directive but C1-Name was used"
                                  : " is a C1-only directive but C2-Name was used";
}

/// The number that two digits make.
int TwoDigits(std::string_view date, std::size_t position)
{
    return (date[position] - '0') * 10 + (date[position + 1] - '0');
}

bool HasDateForm(std::string_view date)
{
    constexpr std::string_view form = "0000-00-00";
    return std::equal(date.begin(), date.end(), form.begin(), form.end(),
                      [](char c, char expected) { return expected == '-' ? c == '-' : IsDigit(c); });
}

} // namespace

std::vector<ValidationError> C2CValidator::Validate(std::string_view text, GameVersion gameVersion)
{
    m_nameGame = GameVersion::Unknown;
    m_nameLine = m_cobFileLine = 0;
    Scan(text);
    if (HasDirectives()) {
        if (!HasNames())
            AddHeaderError("No name directive found (C1-Name or C2-Name)");
        if (m_cobFileLine == 0)
            AddHeaderError("No 'Cob File' directive found");
        CheckNames(gameVersion);
    }
    return Errors();
}

void C2CValidator::CheckNames(GameVersion gameVersion)
{
    constexpr std::size_t length = std::string_view("C1-Name").size();
    CheckRepeatedNames();
    if (HasName("c1-name") && HasName("c2-name"))
        AddHeaderError("Cannot have both C1-Name and C2-Name directives");
    if (gameVersion == kC2 && m_nameGame == kC1)
        AddError(m_nameLine, 1, length, "C1-Name used but game is set to Creatures 2");
    if (gameVersion == kC1 && m_nameGame == kC2)
        AddError(m_nameLine, 1, length, "C2-Name used but game is set to Creatures 1");
}

void C2CValidator::CheckCommand(const Command& command)
{
    const bool isC1Name = EqualsNoCase(command.keyword, "c1-name");
    if (isC1Name || EqualsNoCase(command.keyword, "c2-name")) {
        m_nameGame = isC1Name ? kC1 : kC2;
        m_nameLine = command.line;
        AddNameDirective(command);
    }

    const Directive* fileCommand = Find(kFileCommands, command.keyword);
    if (const std::string message = WrongGameMessage(fileCommand, m_nameGame); !message.empty())
        AddKeywordError(command, Quoted(command.keyword) + message);
    if (fileCommand && !command.arguments)
        AddKeywordError(command, Quoted(command.keyword) + " requires at least one file argument");
    ValidateCommandArgs(command);
}

void C2CValidator::CheckTag(const Tag& tag)
{
    if (EqualsNoCase(tag.name, "cob file")) {
        if (m_cobFileLine > 0)
            AddError(tag.line, tag.column, tag.name.size(),
                     "Duplicate 'Cob File' directive (first at line " + std::to_string(m_cobFileLine) + ")");
        else
            m_cobFileLine = tag.line;
    }

    const Directive* known = Find(kTags, tag.name);
    if (const std::string message = WrongGameMessage(known, m_nameGame); !message.empty())
        AddError(tag.line, tag.column, tag.name.size(), Quoted(tag.name) + message);
    if (!CheckHasValue(tag))
        return;

    const ValueKind kind = known ? known->value : ValueKind::Text;
    if (kind == ValueKind::Date)
        CheckDate(tag);
    else if (kind == ValueKind::Integer)
        CheckInteger(tag);
    else
        CheckQuoted(tag);
}

void C2CValidator::CheckDate(const Tag& tag)
{
    std::string_view date = tag.value;
    if (date.size() >= 2 && date.front() == '"') {
        const std::size_t close = date.find('"', 1);
        if (close == std::string_view::npos) {
            AddValueError(tag, "Unterminated quoted string");
            return;
        }
        date = date.substr(1, close - 1);
    }
    if (!HasDateForm(date)) {
        AddValueError(tag, "Date must be in YYYY-MM-DD format");
        return;
    }
    if (const int month = TwoDigits(date, 5); month < 1 || month > 12)
        AddValueError(tag, "Invalid month in date (must be 01-12)");
    if (const int day = TwoDigits(date, 8); day < 1 || day > 31)
        AddValueError(tag, "Invalid day in date (must be 01-31)");
}

void C2CValidator::CheckInteger(const Tag& tag)
{
    if (tag.value.starts_with('"'))
        AddValueError(tag, Quoted(tag.name) + " expects an integer value, not a string");
    else if (!IsInteger(tag.value))
        AddValueError(tag, Quoted(tag.name) + " value must be an integer");
}
