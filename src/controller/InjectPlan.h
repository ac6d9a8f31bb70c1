#pragma once

#include "caos/ScriptSection.h"
#include "core/GameVersion.h"

#include <wx/string.h>

#include <optional>
#include <string>
#include <vector>

/// Which scripts of a file go into the game.
struct InjectChoice
{
    bool install = false;
    bool events = false;
    bool remove = false;

    bool Includes(ScriptSectionKind kind) const;

    bool operator==(const InjectChoice&) const = default;
};

/// One command for the game.
struct InjectStep
{
    std::string command; ///< game text
    std::string label;   ///< names the script in messages; empty for a whole file
    ScriptSectionKind kind = ScriptSectionKind::Install;
    std::optional<ScriptKey> key; ///< what an event script is installed under

    bool operator==(const InjectStep&) const = default;
};

/// What an injection sends, in order; or, with an error to show, nothing.
struct InjectPlan
{
    std::vector<InjectStep> steps;
    wxString error;
};

/// The whole file, as Creatures 1 takes it. The game reads one script at a time, so a file of several is sent in as
/// many commands. Its remove script, which would undo them, only goes when it is alone.
InjectPlan PlanWholeInjection(const wxString& text);

/// Each chosen script of the file as a command of its own: event scripts first, so that they are there when the install
/// script makes the agents that need them.
InjectPlan PlanSectionInjection(const wxString& text, GameVersion game, const InjectChoice& choice);
