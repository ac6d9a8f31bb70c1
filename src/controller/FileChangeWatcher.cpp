#include "controller/FileChangeWatcher.h"

#include "controller/DocumentReloader.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "ui/IAppFrame.h"
#include "ui/ModalDialogs.h"

#include <wx/app.h>
#include <wx/evtloop.h>
#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/log.h>
#include <wx/msgdlg.h>

#include <algorithm>
#include <sys/stat.h>

namespace {

constexpr int kUsualPause = 1500;
constexpr int kShortPause = 250; ///< in which a file must not change any more before the user is asked

} // namespace

FileSignature FileSignature::Read(const wxString& path)
{
    struct stat status = {};
    if (stat(FileUtil::ToNativePath(path).c_str(), &status) != 0)
        return {};
    constexpr std::int64_t kSecond = 1'000'000'000;
    return {true,
            static_cast<std::uint64_t>(status.st_size),
            status.st_mtim.tv_sec * kSecond + status.st_mtim.tv_nsec,
            {status.st_dev, status.st_ino}};
}

bool FileSignature::HasSameContent(const FileSignature& other) const
{
    return exists == other.exists && size == other.size && modified == other.modified;
}

std::vector<wxString> FindChangedFiles(const FileSignatures& before, const FileSignatures& now)
{
    std::vector<wxString> changed;
    for (const auto& [path, signature] : now) {
        const auto known = before.find(path);
        if (known != before.end() && !known->second.HasSameContent(signature))
            changed.push_back(path);
    }
    return changed;
}

wxString ChangedFile::GetQuestion() const
{
    wxString question = "'" + name + "' was modified outside the editor";
    if (documents > 1)
        question += wxString::Format(" and is open in %zu tabs", documents);
    question += ".";
    if (hasUnsavedChanges)
        question += "\nYour unsaved changes will be lost.";
    if (dependentEditors > 0)
        question += wxString::Format("\nReloading will also close %d related editor tab%s.", dependentEditors,
                                     dependentEditors == 1 ? "" : "s");
    return question + (documents > 1 ? "\n\nReload all of them?" : "\n\nReload the file?");
}

FileChangeWatcher::FileChangeWatcher(IAppFrame& frame, DocumentReloader& reloader)
    : m_frame(frame), m_reloader(reloader)
{
    m_timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { Reconcile(); });
}

FileChangeWatcher::~FileChangeWatcher() = default;

void FileChangeWatcher::Reconcile()
{
    const bool isChanging = Look();
    WatchFiles();
    if (!isChanging && !m_pending.empty() && CanAsk())
        PromptAndReload(*m_pending.begin());
    m_timer.StartOnce(!m_pending.empty() && CanAsk() ? kShortPause : kUsualPause);
}

void FileChangeWatcher::ReconcileSoon()
{
    // Doesn't start anew while it runs: a file that changes all the time would keep the others waiting.
    if (!m_timer.IsRunning() || m_timer.GetInterval() != kShortPause)
        m_timer.StartOnce(kShortPause);
}

bool FileChangeWatcher::Look()
{
    FileSignatures now;
    if (Preferences::Current().watchFilesForChanges) {
        for (const DocumentPanel* document : m_frame.GetDocuments()) {
            for (const wxString& path : document->GetSourceFiles()) {
                if (!path.empty())
                    now.try_emplace(FileUtil::AbsolutePath(path), FileSignature::Read(path));
            }
        }
    }
    const std::vector<wxString> changed = FindChangedFiles(m_known, now);
    m_known = std::move(now);
    m_pending.insert(changed.begin(), changed.end());
    for (std::set<wxString>* files : {&m_pending, &m_undecided})
        std::erase_if(*files, [this](const wxString& path) { return !m_known.contains(path); });
    return !changed.empty();
}

void FileChangeWatcher::WatchFiles()
{
    // By their numbers: a watch stays with its file when another one takes the path, and a file can have several paths.
    std::map<std::pair<std::uint64_t, std::uint64_t>, wxString> files;
    for (const auto& [path, signature] : m_known) {
        if (signature.exists)
            files.try_emplace(signature.number, path);
    }
    std::set<std::pair<std::uint64_t, std::uint64_t>> numbers;
    for (const auto& [number, path] : files)
        numbers.insert(number);
    // While the program starts, dialogs can run without an event loop of the toolkit.
    if (numbers == m_watched || !wxEventLoopBase::GetActive())
        return;

    // The toolkit can't always take back a single watch.
    m_watched = std::move(numbers);
    const wxLogNull noMessages; // A file that can't be watched is looked at all the same.
    m_events = std::make_unique<wxFileSystemWatcher>();
    m_events->Bind(wxEVT_FSWATCHER, [this](wxFileSystemWatcherEvent&) { ReconcileSoon(); });
    for (const auto& [number, path] : files)
        m_events->Add(path, wxFSW_EVENT_MODIFY | wxFSW_EVENT_ATTRIB | wxFSW_EVENT_DELETE | wxFSW_EVENT_RENAME);
}

void FileChangeWatcher::NoteSelfSave(const wxString& path)
{
    if (path.empty())
        return;
    const wxString file = FileUtil::AbsolutePath(path);
    m_known[file] = FileSignature::Read(file);
    m_pending.erase(file);
    m_undecided.erase(file);
}

bool FileChangeWatcher::ConfirmOverwrite(const wxString& path)
{
    Look();
    const wxString file = FileUtil::AbsolutePath(path);
    const bool hasChanged = m_pending.contains(file) || m_undecided.contains(file);
    // Where nothing is any more, nothing is overwritten.
    return !hasChanged || !m_known[file].exists || PromptAndReload(file) == wxNO;
}

bool FileChangeWatcher::CanAsk() const
{
    return wxTheApp->IsActive() && !IsModalDialogOpen() && !FocusIsInScriptEditor();
}

std::vector<DocumentPanel*> FileChangeWatcher::FindDocuments(const wxString& path) const
{
    std::vector<DocumentPanel*> documents = m_frame.GetDocuments();
    std::erase_if(documents, [&](const DocumentPanel* document) {
        return std::ranges::none_of(document->GetSourceFiles(), [&](const wxString& file) {
            return !file.empty() && FileUtil::AbsolutePath(file) == path;
        });
    });
    return documents;
}

ChangedFile FileChangeWatcher::Describe(const wxString& path, const std::vector<DocumentPanel*>& documents) const
{
    ChangedFile file{.name = wxFileName(path).GetFullName(), .documents = documents.size()};
    const std::vector<DocumentPanel*> all = m_frame.GetDocuments();
    for (const DocumentPanel* document : documents) {
        file.hasUnsavedChanges |= document->NeedsSaving();
        file.dependentEditors += static_cast<int>(
            std::ranges::count_if(all, [&](const DocumentPanel* other) { return document->IsOwnerOf(*other); }));
    }
    return file;
}

int FileChangeWatcher::PromptAndReload(wxString path)
{
    m_pending.erase(path);
    m_undecided.erase(path);
    const std::vector<DocumentPanel*> asked = FindDocuments(path);
    if (asked.empty())
        return wxNO;
    const int answer = wxMessageBox(Describe(path, asked).GetQuestion(), "File Changed on Disk",
                                    wxYES_NO | wxICON_QUESTION, m_frame.GetFrame());
    bool isUndecided = answer == wxCANCEL;
    // Documents may have come and gone meanwhile.
    for (DocumentPanel* document : FindDocuments(path)) {
        if (answer == wxYES && !m_reloader.Reload(*document))
            isUndecided = true;
        // The document is now the only place that has the text.
        if (!FileSignature::Read(path).exists)
            document->SetModified(true);
    }
    if (isUndecided)
        m_undecided.insert(path);
    return answer;
}
