#pragma once

#include <wx/string.h>

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

/// Recovery copies of unsaved documents. They lie in a folder of their own, each a pair of files with a common base
/// path: the document's content, and a few lines that say what it is a copy of. A copy goes only when its document is
/// saved or its user declines it. While a program runs, its copies belong to it: no other one finds them.
namespace AutoRecovery {

/// What is to be kept of a document, or of anything else that must not get lost.
struct Content
{
    std::string bytes;
    wxString documentPath = ""; ///< empty when the document was never saved
    wxString displayName;
    wxString kind = "";   ///< "C1" or "C2" for an object, "Agent" for an agent; for a script the game that it is for
    wxString prefix = ""; ///< of the copy's name: "cob_" for objects, "agent_" for agents, empty for scripts
    int number = 0;       ///< of an untitled document, in the copy's name
    wxString place = "";  ///< a line that leads its editor back to where a script lives among others
    wxString fileVersion = ""; ///< of the document's file that the changes were made to; empty when that isn't known
};

struct RecoveryInfo
{
    /// The file that holds the document's content.
    wxString GetDataPath() const;

    wxString basePath;
    wxString documentPath; ///< this, the name and the kind are as in `Content`
    wxString displayName;
    wxString savedAt; ///< for people
    wxString kind;
    wxString session;     ///< the token of the program that made the copy
    wxString place;       ///< as in `Content`; earlier versions noted none
    wxString fileVersion; ///< likewise
};

/// Creates the folder when it is missing.
wxString GetAutoSaveDir();

wxString SanitizeFilename(const wxString& path);

/// \name The base for a new copy of a saved document. It never belongs to another copy.
/// @{
wxString GetNamedAutoSavePath(const wxString& path, const wxString& prefix = wxString());
wxString GetNamedCobAutoSavePath(const wxString& path);
wxString GetNamedAgentAutoSavePath(const wxString& path);
/// @}

/// Tells this run of the program from any other.
const wxString& UntitledSessionToken();

/// The base for a document without a path.
wxString GetUntitledAutoSavePath(int number, const wxString& prefix = wxString());

/// Keeps content until `Cleanup`. `base` is that of the copy to replace; an empty one becomes the base of a new copy.
bool Save(const Content& content, wxString& base);

/// Writes a copy of any document, or replaces it. When that fails, the copy that was there stays.
bool SaveCobBytes(const wxString& base, std::span<const std::uint8_t> bytes, const wxString& documentPath,
                  const wxString& displayName, const wxString& kind, const wxString& place = "",
                  const wxString& fileVersion = "");

/// Deletes a copy.
void Cleanup(const wxString& base);

/// False when there is no whole copy.
bool ReadRecoveryInfo(const wxString& base, RecoveryInfo& info);

/// Runs a job that deals with copies on a thread of its own, after all earlier ones.
void DoLater(std::function<void()> job);
/// Waits until all these jobs are done. The functions that find copies do so by themselves.
void Finish();

/// Lets other programs have this one's copies, as at its end.
void EndSession();

/// Whether another program that still runs has made the copy.
bool BelongsToAnother(const RecoveryInfo& info);

/// The copies made of the document with just this path, newest first.
std::vector<RecoveryInfo> FindNamedRecoveries(const wxString& path);

/// The copies of documents without a path, newest first.
std::vector<RecoveryInfo> FindUntitledRecoveries(const wxString& prefix = wxString());

/// Reads a script's copy.
bool ReadText(const RecoveryInfo& info, wxString& text, wxString& error);

} // namespace AutoRecovery
