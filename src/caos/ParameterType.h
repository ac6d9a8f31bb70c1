#pragma once

#include <string_view>

/// How a parameter is read.
enum class ParameterKind
{
    Unknown,
    Number,
    Agent,
    Text,
    ByteString,
    Anything, ///< a number, a text or an agent
    Variable,
    Condition,
    Token, ///< a word as it stands
    Label,
};

/// What the command tables say about a parameter with a letter.
struct ParameterType
{
    char letter;
    ParameterKind kind;
    const char* name;             ///< in help texts
    std::string_view expectation; ///< as messages about a missing one begin
};

/// The type that a letter stands for; for any other letter the one of unknown kind.
const ParameterType& GetParameterType(char letter);
