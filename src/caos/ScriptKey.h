#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

/// What an event script is stored under in a game: the classifier of its agents, and the event that runs it.
struct ScriptKey
{
    int family = 0;
    int genus = 0;
    int species = 0;
    int event = 0;

    auto operator<=>(const ScriptKey&) const = default;
};

/// The key as "family genus species event".
std::string ToString(const ScriptKey& key);

/// Reads what `ToString` writes: exactly four whole numbers with single blanks between them.
std::optional<ScriptKey> ParseScriptKey(std::string_view text);
