#pragma once

#include "caos/ScriptPlace.h"
#include "caos/ValueDecodeInfo.h"

#include <optional>
#include <string>

struct CAOSReferenceEntry;
struct ThemeColors;

/// A number that stands for something, and the argument that says for what.
struct MeaningfulNumber
{
    const ValueDecodeInfo::MappingEntry* argument;
    int value = 0;

    /// The meaning in words, for people.
    std::string Decode(const ValueDecodeInfo& values, GameVersion game) const;
};

/// What the number at a place stands for, if anything.
std::optional<MeaningfulNumber> FindMeaning(const ScriptPlace& place, const ValueDecodeInfo& values, GameVersion game);

/// What the reference has to say about a place.
struct ReferenceHelp
{
    const CAOSReferenceEntry* entry = nullptr; ///< null for nothing
    bool isValue = false;                      ///< a value, where there is a command of the same name
    int argument = -1;                         ///< the one that the place is in; -1 for none

    /// The help as a page of HTML.
    std::string ToHtml(const ThemeColors& colours) const;
};

/// The help for the word at a place, or for the command whose argument the number there is.
ReferenceHelp FindReferenceHelp(const ScriptPlace& place, const CAOSReference& reference);
