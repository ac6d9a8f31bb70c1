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

wxString ChangedFile::GetNews(const char* news) const
{
    return "'" + name + "' " + news +
           (documents > 1 ? wxString::Format(" and is open in %zu tabs.", documents) : wxString("."));
}

wxString ChangedFile::GetClosingNote() const
{
    return dependentEditors == 0 ? wxString()
                                 : wxString::Format("\nReloading will also close %d related editor tab%s.",
                                                    dependentEditors, dependentEditors == 1 ? "" : "s");
}

wxString ChangedFile::GetQuestion() const
{
    return GetNews("was modified outside the editor") +
           (hasUnsavedChanges ? "\nYour unsaved changes will be lost." : "") + GetClosingNote() +
           (documents > 1 ? "\n\nReload all of them?" : "\n\nReload the file?");
}

wxString ChangedFile::GetSaveQuestion() const
{
    // It may have been this program, in another tab.
    return GetNews("has changed on disk") + GetClosingNote() + "\n\nReload the file" +
           (hasUnsavedChanges ? " and lose your unsaved changes" : "") +
           ", or overwrite it and lose the changes made there?";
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
    for (const DocumentPanel* document : m_frame.GetDocuments()) {
        for (const wxString& path : document->GetSourceFiles()) {
            if (!path.empty())
                now.try_emplace(FileUtil::AbsolutePath(path), FileSignature::Read(path));
        }
    }
    const std::vector<wxString> changed = FindChangedFiles(m_known, now);
    m_known = std::move(now);
    for (std::set<wxString>* files : {&m_pending, &m_unread}) {
        files->insert(changed.begin(), changed.end());
        std::erase_if(*files, [this](const wxString& path) { return !m_known.contains(path); });
    }
    if (!Preferences::Current().watchFilesForChanges)
        m_pending.clear();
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
    m_unread.erase(file);
}

void FileChangeWatcher::NoteUnread(const wxString& path)
{
    const wxString file = FileUtil::AbsolutePath(path);
    m_known[file] = FileSignature::Read(file);
    m_unread.insert(file);
}

wxString FileChangeWatcher::GetKnownVersion(const wxString& path) const
{
    const wxString file = FileUtil::AbsolutePath(path);
    const auto known = m_known.find(file);
    if (known == m_known.end() || !known->second.exists || m_unread.contains(file))
        return {};
    return std::to_string(known->second.size) + " " + std::to_string(known->second.modified);
}

bool FileChangeWatcher::ConfirmOverwrite(const wxString& path)
{
    Look();
    const wxString file = FileUtil::AbsolutePath(path);
    // Where nothing is any more, nothing is overwritten.
    if (!m_unread.contains(file) || !m_known[file].exists)
        return true;
    m_pending.erase(file);
    wxMessageDialog question(m_frame.GetFrame(), Describe(file, FindDocuments(file)).GetSaveQuestion(),
                             "Overwrite Changes on Disk", wxYES_NO | wxCANCEL | wxCANCEL_DEFAULT | wxICON_WARNING);
    question.SetYesNoCancelLabels("&Reload", "&Overwrite", "&Cancel");
    const int answer = question.ShowModal();
    if (answer == wxID_YES)
        Reload(file);
    return answer == wxID_NO;
}

bool FileChangeWatcher::CanAsk() const
{
    return wxTheApp->IsActive() && !IsAnswerAwaited() && !FocusIsInScriptEditor();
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

void FileChangeWatcher::PromptAndReload(wxString path)
{
    m_pending.erase(path);
    const std::vector<DocumentPanel*> documents = FindDocuments(path);
    if (documents.empty())
        return;
    // It comes by itself: what is being typed at that moment must not throw a text away.
    const int answer = wxMessageBox(Describe(path, documents).GetQuestion(), "File Changed on Disk",
                                    wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, m_frame.GetFrame());
    if (answer == wxYES)
        Reload(path);
    if (FileSignature::Read(path).exists)
        return;
    // The documents are now the only place that has the text. Some may have come and gone meanwhile.
    for (DocumentPanel* document : FindDocuments(path))
        document->SetModified(true);
}

void FileChangeWatcher::Reload(const wxString& path)
{
    bool isRead = true;
    for (DocumentPanel* document : FindDocuments(path))
        isRead = m_reloader.Reload(*document) && isRead;
    if (isRead)
        m_unread.erase(path);
}
