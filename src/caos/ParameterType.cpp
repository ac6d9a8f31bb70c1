#include "caos/ParameterType.h"

#include <algorithm>
#include <iterator>

namespace {

using Kind = ParameterKind;

/// The most common ones first, as scripts are coloured by them.
constexpr ParameterType kTypes[] = {
    {'i', Kind::Number, "integer", "Value"},
    {'v', Kind::Variable, "variable", "Variable"},
    {'d', Kind::Number, "decimal", "Value"},
    {'a', Kind::Agent, "agent", "Agent rvalue"},
    {'s', Kind::Text, "string", "String"},
    {'c', Kind::Condition, "condition", "Condition operator"},
    {'m', Kind::Anything, "anything", "Value"},
    {'f', Kind::Number, "float", "Value"},
    {'b', Kind::ByteString, "byte-string", "Byte string"},
    {'I', Kind::Token, "token", "Constant token"},
    {'S', Kind::Token, "token", "Constant token"},
    {'#', Kind::Label, "label", "Label"},
    {'p', Kind::Number, "object", "Value"},
    {'*', Kind::Unknown, "subcommand", "Value"},
};
constexpr ParameterType kUnknown = {'\0', Kind::Unknown, "unknown", "Value"};

} // namespace

const ParameterType& GetParameterType(char letter)
{
    const auto* const type = std::ranges::find(kTypes, letter, &ParameterType::letter);
    return type == std::end(kTypes) ? kUnknown : *type;
}
