#pragma once

#include <wx/fswatcher.h>
#include <wx/string.h>
#include <wx/timer.h>

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

class DocumentPanel;
class DocumentReloader;
class IAppFrame;

/// What tells one version of a file from another without reading it.
struct FileSignature
{
    bool exists = false;
    std::uint64_t size = 0;
    std::int64_t modified = 0;                      ///< in nanoseconds
    std::pair<std::uint64_t, std::uint64_t> number; ///< device and inode: another one when the file was replaced

    static FileSignature Read(const wxString& path);

    bool HasSameContent(const FileSignature& other) const;
};

using FileSignatures = std::map<wxString, FileSignature>;

/// The files that are in both lists and have changed in between.
std::vector<wxString> FindChangedFiles(const FileSignatures& before, const FileSignatures& now);

/// What the questions about a changed file depend on.
struct ChangedFile
{
    wxString name;
    std::size_t documents = 1; ///< that show it
    bool hasUnsavedChanges = false;
    int dependentEditors = 0; ///< that close when it is reloaded

    wxString GetQuestion() const;
    /// When the user is about to save over it.
    wxString GetSaveQuestion() const;

private:
    wxString GetNews(const char* news) const;
    wxString GetClosingNote() const;
};

/// Notices when another program changes the file of an open document, and asks whether to reload it.
///
/// It looks at the files themselves, again and again; events of the file system only tell it to look sooner. So it also
/// notices what these don't report, as for files of other machines. A question waits until the file rests, until the
/// program is in front, until no other dialog is open, and until the user doesn't type into a script.
class FileChangeWatcher
{
public:
    FileChangeWatcher(IAppFrame& frame, DocumentReloader& reloader);
    ~FileChangeWatcher();

    /// Looks at the files of the open documents, now and from now on. When the settings say so, it asks nothing by
    /// itself.
    void Reconcile();

    /// The file's present content is known to its documents: it isn't another program's change.
    void NoteSelfSave(const wxString& path);
    /// Its documents don't know what the file holds.
    void NoteUnread(const wxString& path);
    /// Names the version of a file that its documents have. Empty when it is gone or has changed since.
    wxString GetKnownVersion(const wxString& path) const;

    /// Asks if the file holds changes of another program, which nobody reloaded. False when the document must not be
    /// saved over them.
    bool ConfirmOverwrite(const wxString& path);

    /// Looks again in a moment, as when the user comes back to the program.
    void ReconcileSoon();

private:
    /// Takes note of the files as they are now. True when one of them has changed since the last time.
    bool Look();
    void WatchFiles();
    bool CanAsk() const;
    void PromptAndReload(wxString path);
    void Reload(const wxString& path);
    std::vector<DocumentPanel*> FindDocuments(const wxString& path) const;
    ChangedFile Describe(const wxString& path, const std::vector<DocumentPanel*>& documents) const;

    IAppFrame& m_frame;
    DocumentReloader& m_reloader;
    FileSignatures m_known;       ///< the documents' files at the last look; all paths here are absolute
    std::set<wxString> m_pending; ///< files whose change the user doesn't know of yet
    std::set<wxString> m_unread;  ///< files with changes that their documents don't have
    wxTimer m_timer;
    std::unique_ptr<wxFileSystemWatcher> m_events; ///< after the timer, which it still starts while it goes
    std::set<std::pair<std::uint64_t, std::uint64_t>> m_watched; ///< the files that `m_events` reports on
};
