#pragma once

#include "caos/ValidationError.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What the checkers of build headers share. A script may open with comment lines that begin with "*#" and tell an
/// outside tool what to build from it, in tags ("name = value") and commands ("keyword arguments").
class HeaderValidator
{
protected:
    struct Tag
    {
        int line;
        int column; ///< of the name
        std::string_view name;
        int equalsColumn;
        int valueColumn;
        std::string_view value; ///< with its trailing blanks
    };

    struct Command
    {
        int line;
        int column; ///< of the keyword
        std::string_view keyword;
        std::optional<std::string_view> arguments; ///< from the blank that ends the keyword
    };

    /// `tool` is the name of the outside tool in messages.
    explicit HeaderValidator(std::string tool) : m_tool(std::move(tool)) {}
    virtual ~HeaderValidator() = default;

    /// Forgets the last run, then hands every directive of the text's leading comment block to the two checks below.
    void Scan(std::string_view text);

    virtual void CheckTag(const Tag& tag) = 0;
    virtual void CheckCommand(const Command& command) = 0;

    bool HasDirectives() const { return m_firstLine > 0; }
    const std::vector<ValidationError>& Errors() const { return m_errors; }

    void AddError(int line, int column, std::size_t length, std::string message);
    void AddKeywordError(const Command& command, std::string message);
    void AddValueError(const Tag& tag, std::string message);
    /// Reports what the whole header lacks, at its first directive.
    void AddHeaderError(const std::string& message);

    /// Checks the quotes in a command's arguments, if it has any.
    void ValidateCommandArgs(const Command& command);
    /// Reports a tag without a value.
    bool CheckHasValue(const Tag& tag);
    /// Checks that the quotes of a value that begins with one are closed.
    void CheckQuoted(const Tag& tag);

    /// Notes a command that gives the object's name, which it needs as argument.
    void AddNameDirective(const Command& command);
    bool HasNames() const { return !m_nameDirectives.empty(); }
    bool HasName(std::string_view keyword) const;
    /// Reports every name that was given before under the same keyword.
    void CheckRepeatedNames();

    static bool IsInteger(std::string_view value);
    static std::string Quoted(std::string_view text);

private:
    struct NameDirective
    {
        std::string keyword;
        int line;
    };

    void ReadDirective(std::string_view content, std::size_t star, int line);

    std::string m_tool;
    std::vector<ValidationError> m_errors;
    std::vector<NameDirective> m_nameDirectives;
    int m_firstLine = 0;
    int m_firstColumn = 0;
};
