#pragma once

#include "caos/ScriptKey.h"
#include "patches/core/ObjectsFolder.h"
#include "patches/core/PatchStatus.h"

#include <wx/string.h>

#include <optional>
#include <string>
#include <vector>

class ClassifierNames;

/// How far the check of a patch's script operations has come.
enum class CheckState : int
{
    NotChecked,
    NotCreatures12, ///< patches are for the older games only
    Reading,
    ReadFailed, ///< some script couldn't be read
    Checked,
};

/// The same of its cob lines.
enum class CobCheckState : int
{
    NoCobLines,
    NotCreatures2,
    FolderUnreadable,
    CobChecked,
    Reading,
};

/// What is known of how a patch relates to the game.
struct PatchCheck
{
    CheckState checkState = CheckState::NotChecked;
    PatchStatus::GameScripts gameScripts;
    std::vector<PatchStatus::OpStatus> opStatuses; ///< one for each operation, once all are checked

    CobCheckState cobCheckState = CobCheckState::NoCobLines;
    ObjectsFolder objectsFolder;
    std::vector<std::vector<PatchStatus::CobMatch>> cobMatches; ///< for each cob line, once they are checked
};

/// A script to be shown. Its bytes are as the game has them.
struct ShownScript
{
    wxString title;
    std::string text;
    std::optional<ScriptKey> key; ///< of an event script
};

/// What there is to see of one row.
struct RowView
{
    wxString message; ///< in place of the scripts; empty when they are there
    wxString notes;
    ShownScript left;
    ShownScript right;
};

/// What a patch does, as rows: its script operations, then its cob lines. Reads the patch and its check, which must
/// outlive it.
class PatchRows
{
public:
    PatchRows(const WorldPatch::PatchFile& patch, const PatchCheck& check) : m_patch(patch), m_check(check) {}

    int GetCount() const { return static_cast<int>(m_patch.ops.size() + m_patch.cobEdits.size()); }

    wxString GetScript(int row) const;
    wxString GetObject(int row, const ClassifierNames& names) const;
    wxString GetKind(int row) const;
    wxString GetStatus(int row) const;

    /// Row -1 is none.
    RowView Describe(int row) const;
    /// The row's script as it was before the change, or as it is afterwards. Nothing when there is none.
    std::optional<ShownScript> GetScriptBefore(int row) const;
    std::optional<ShownScript> GetResult(int row) const;

private:
    bool IsOp(int row) const { return row >= 0 && row < static_cast<int>(m_patch.ops.size()); }
    bool IsCobLine(int row) const { return row >= static_cast<int>(m_patch.ops.size()) && row < GetCount(); }
    const WorldPatch::ScriptOp& GetOp(int row) const { return m_patch.ops[static_cast<std::size_t>(row)]; }
    const WorldPatch::CobEdit& GetCobEdit(int row) const;
    /// Null while the cob lines aren't checked.
    const std::vector<PatchStatus::CobMatch>* FindMatches(int row) const;
    /// Of several remove scripts, the first that would be changed.
    const PatchStatus::CobMatch* FindShownMatch(int row) const;
    const PatchStatus::OpStatus* FindStatus(int row) const;
    wxString ExplainMissing(int row) const;
    wxString GetNotes(int row) const;
    ShownScript MakeScript(int row, const char* ending, const std::string& text) const;

    const WorldPatch::PatchFile& m_patch;
    const PatchCheck& m_check;
};
