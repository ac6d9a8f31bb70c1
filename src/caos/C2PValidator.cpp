#include "caos/C2PValidator.h"

#include "core/TextUtil.h"

namespace {

/// Any game may have its own name for the agent: "DS-Name", "C3-Name".
bool IsAgentName(std::string_view keyword)
{
    constexpr std::string_view ending = "-name";
    return keyword.size() > ending.size() && EqualsNoCase(keyword.substr(keyword.size() - ending.size()), ending);
}

} // namespace

std::vector<ValidationError> C2PValidator::Validate(std::string_view text)
{
    m_prayFileLine = 0;
    Scan(text);
    if (HasDirectives()) {
        if (m_prayFileLine == 0)
            AddHeaderError("No 'Pray-File' directive found");
        if (!HasNames())
            AddHeaderError("No agent name directive found (e.g. DS-Name, C3-Name)");
        CheckRepeatedNames();
    }
    return Errors();
}

void C2PValidator::CheckCommand(const Command& command)
{
    if (EqualsNoCase(command.keyword, "pray-file")) {
        if (m_prayFileLine > 0)
            AddKeywordError(command,
                            "Duplicate 'Pray-File' directive (first at line " + std::to_string(m_prayFileLine) + ")");
        else
            m_prayFileLine = command.line;
        if (!command.arguments)
            AddKeywordError(command, "Pray-File requires a filename argument");
    } else if (IsAgentName(command.keyword)) {
        AddNameDirective(command);
    }
    ValidateCommandArgs(command);
}

void C2PValidator::CheckTag(const Tag& tag)
{
    if (!CheckHasValue(tag))
        return;
    if (tag.value.starts_with('"'))
        CheckQuoted(tag);
    else if (!IsInteger(tag.value))
        AddValueError(tag, "Tag value must be an integer or quoted string");
}
