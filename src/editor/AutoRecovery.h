#pragma once

#include <wx/string.h>

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

class IAppFrame;
class wxWindow;

/// Recovery copies of unsaved documents. They lie in a folder of their own, each a pair of files with a common base
/// path: the document's content, and a few lines that say what it is a copy of. A copy goes only when its document is
/// saved or its user declines it.
namespace AutoRecovery {

struct RecoveryInfo
{
    /// The file that holds the document's content.
    wxString GetDataPath() const;

    wxString basePath;
    wxString documentPath; ///< empty when the document was never saved
    wxString displayName;
    wxString savedAt; ///< for people
    wxString kind;    ///< "C1" or "C2" for an object, "Agent" for an agent, empty for a script
};

/// Creates the folder when it is missing.
wxString GetAutoSaveDir();

wxString SanitizeFilename(const wxString& path);

/// \name The base for a new copy of a saved document. It never belongs to another copy.
/// @{
wxString GetNamedAutoSavePath(const wxString& path);
wxString GetNamedCobAutoSavePath(const wxString& path);
wxString GetNamedAgentAutoSavePath(const wxString& path);
/// @}

/// Tells the untitled documents of this run of the program from those of any other.
const wxString& UntitledSessionToken();

/// The base for a document without a path. The prefix is "cob_" for objects and "agent_" for agents.
wxString GetUntitledAutoSavePath(int number, const wxString& prefix = wxString());

/// \name Write a copy, or replace it. When that fails, the copy that was there stays.
/// @{
bool SaveText(const wxString& base, std::string_view text, const wxString& documentPath, const wxString& displayName);
bool SaveCobBytes(const wxString& base, std::span<const std::uint8_t> bytes, const wxString& documentPath,
                  const wxString& displayName, const wxString& kind);
/// @}

/// Deletes a copy.
void Cleanup(const wxString& base);

/// False when there is no whole copy.
bool ReadRecoveryInfo(const wxString& base, RecoveryInfo& info);

/// The copies made of the document with just this path, newest first.
std::vector<RecoveryInfo> FindNamedRecoveries(const wxString& path);

/// The copies of documents without a path, newest first. The prefix is as above.
std::vector<RecoveryInfo> FindUntitledRecoveries(const wxString& prefix = wxString());

/// Reads a script's copy.
bool ReadText(const RecoveryInfo& info, wxString& text, wxString& error);

/// Asks whether to recover a copy. It is deleted when the user explicitly declines, and only then. `what` names the
/// document within the question.
bool AskToRecover(wxWindow* parent, const wxString& what, const wxString& title, const RecoveryInfo& info);

/// Offers every script that was never saved, each in an editor of its own.
void CheckUntitledRecovery(IAppFrame& frame);

} // namespace AutoRecovery
