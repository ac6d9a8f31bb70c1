#pragma once

#include "caos/ScriptKey.h"

#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

struct SubrEntry
{
    std::string name; ///< as written
    int line = 0;
};

/// An event script with its subroutines.
struct EventEntry
{
    ScriptKey key;
    int line = 0;
    std::vector<SubrEntry> subroutines;
};

/// The scripts of a text, and the names that the text gives to them. Lines count from 0. Texts are UTF-8.
struct ScriptOutline
{
    std::map<std::tuple<int, int, int>, std::string> classNames; ///< by family, genus and species
    std::map<ScriptKey, std::string> scriptNames;
    std::vector<EventEntry> events;
    std::vector<int> installLines;
    std::vector<int> removalLines;

    /// Reads another text. Any text will do, however unfinished.
    void ParseDocument(std::string_view text);

    /// A text that differs whenever anything in the outline does.
    std::string ComputeStructureSignature() const;
};
