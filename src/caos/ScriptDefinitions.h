#pragma once

#include "caos/ScriptKey.h"
#include "core/TextUtil.h"

#include <optional>
#include <string>
#include <string_view>

/// A name that the author of a script gave to a classifier or to an event script. It stands in the script itself, as a
/// comment line such as "*#CLASS 2 15 1000 - Robot" or "*#SCRIPT 2 15 1000 9 - Timer".
struct ScriptDefinition
{
    enum Kind
    {
        Class,
        Script,
    };

    Kind kind = Class;
    ScriptKey key; ///< the event is 0 for a classifier
    std::string name;

    bool IsSameThing(const ScriptDefinition& other) const { return kind == other.kind && key == other.key; }
};

/// Reads the line if it is one that defines a name. The name is empty where the line has none (yet).
std::optional<ScriptDefinition> ParseDefinitionLine(std::string_view line);

std::string FormatDefinitionLine(const ScriptDefinition& definition);

/// The edit that puts a definition into a script: in place of the one that counted so far, the last one, or else after
/// the definitions at the head of the script.
TextReplacement PlaceDefinition(std::string_view script, const ScriptDefinition& definition);
