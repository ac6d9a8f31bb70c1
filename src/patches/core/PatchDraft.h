#pragma once

#include "patches/core/PatchGenerator.h"
#include "patches/core/PatchStatus.h"

#include <wx/string.h>

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Making patches out of the scripts that somebody has changed in an editor.
namespace PatchDraft {

/// An event script of an editor.
struct EditedScript
{
    std::string classifier;
    std::string text;                   ///< in the games' form
    std::optional<std::string> fetched; ///< as the game had it when the editor got it from there
};

struct EditedFile
{
    std::vector<EditedScript> scripts;
    bool hasOthers = false; ///< install or remove scripts, which no patch can hold
    wxString error;         ///< why no patch can be made of the file; empty when one can
};

/// Reads what an editor holds, as game text.
EditedFile ReadEditor(std::string_view text);

struct Changes
{
    std::vector<PatchGenerator::Generated> changes;
    std::vector<wxString> notes;  ///< what the user should know afterwards
    std::vector<wxString> doubts; ///< what the user has to accept first
    wxString error;               ///< why there is no patch; empty when there is
};

/// Compares the scripts with the game's. Those that the game wasn't asked for, or didn't answer, are missing in `game`.
Changes FindChanges(std::span<const EditedScript> scripts, const PatchStatus::GameScripts& game,
                    const CAOSSyntax& syntax);

struct PatchText
{
    std::string text;
    std::size_t op = 0; ///< which of its operations is the new one
    wxString error;     ///< why there is no such text; empty when there is
};

/// The text of a patch with one more operation, which may replace those on the same script.
PatchText PutOp(std::string_view text, const WorldPatch::ScriptOp& op, bool replaces);

} // namespace PatchDraft
