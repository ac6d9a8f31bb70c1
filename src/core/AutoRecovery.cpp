#include "core/AutoRecovery.h"

#include "core/FileLock.h"
#include "core/FileUtil.h"
#include "core/JobQueue.h"
#include "core/Sha256.h"
#include "core/UserDirs.h"

#include <wx/datetime.h>
#include <wx/filename.h>
#include <wx/time.h>
#include <wx/tokenzr.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace AutoRecovery {

namespace {

constexpr char kDataEnding[] = ".autosave";
constexpr char kMetaEnding[] = ".autosave.meta";
constexpr char kSessionBeginning[] = "Velk_session_";
constexpr std::size_t kMaxNameLength = NAME_MAX - (sizeof kMetaEnding - 1) - FileUtil::kUnfinishedEndingLength;

/// Each line of the description holds one text, whatever it contains.
wxString OneLine(wxString text)
{
    text.Replace("\n", " ");
    text.Replace("\r", " ");
    return text;
}

/// The start of a UTF-8 text, without a cut character at its end.
std::string Cut(const std::string& text, std::size_t length)
{
    while (length > 0 && length < text.size() && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
        --length;
    return text.substr(0, length);
}

bool Exists(const wxString& path)
{
    return access(FileUtil::ToNativePath(path).c_str(), F_OK) == 0;
}

wxString InAutoSaveDir(const wxString& name)
{
    return GetAutoSaveDir() + wxFileName::GetPathSeparator() + name;
}

/// This run of the program. Its lock tells other programs that it still runs: they leave its copies alone until the
/// last job with these is done.
class Session
{
public:
    ~Session() { End(); }

    static Session& Current()
    {
        static Session session;
        return session;
    }

    void Hold()
    {
        const std::lock_guard guard(m_mutex); // Copies of scripts on their way to a game are made on another thread.
        m_path = LockPath(UntitledSessionToken());
        m_lock.Take(m_path);
    }

    void End()
    {
        m_jobs.Finish();
        const std::lock_guard guard(m_mutex);
        unlink(m_path.c_str());
        m_lock.Release();
    }

    JobQueue& Jobs() { return m_jobs; }

    static fs::path LockPath(const wxString& token)
    {
        return FileUtil::ToNativePath(InAutoSaveDir(kSessionBeginning + SanitizeFilename(token) + "lock"));
    }

private:
    std::mutex m_mutex;
    fs::path m_path;
    FileLock m_lock;
    JobQueue m_jobs;
};

/// False when the name belongs to a copy, or to another program that is about to write one.
bool Reserve(const wxString& base)
{
    const fs::path file = FileUtil::ToNativePath(base + kDataEnding);
    return FileDescriptor(open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600)).IsOpen() ||
           errno != EEXIST;
}

/// A base with that name in the recovery folder. Different documents can lead to one name, and long paths to none:
/// their names end in a hash of the path.
wxString ChooseFreeBase(const wxString& wanted, const wxString& path)
{
    const std::string plain = wanted.utf8_string();
    const std::string mark = Sha256(FileUtil::AsBytes(path.utf8_string())).substr(0, 8);
    std::string name = plain.size() <= kMaxNameLength ? plain : std::string();
    for (int i = 1; name.empty() || !Reserve(InAutoSaveDir(wxString::FromUTF8(name))); ++i) {
        const std::string ending = i == 1 ? mark : mark + "_" + std::to_string(i);
        name = Cut(plain, kMaxNameLength - ending.size() - 1) + "_" + ending;
    }
    return InAutoSaveDir(wxString::FromUTF8(name));
}

wxString GetUntitledName(int number, const wxString& prefix)
{
    return "Velk_" + prefix + "untitled_" + UntitledSessionToken() + wxString::Format("%d", number);
}

/// All copies that match, newest first.
std::vector<RecoveryInfo> Find(const std::function<bool(const std::string& name, const RecoveryInfo&)>& matches)
{
    Finish();
    std::vector<std::pair<fs::file_time_type, RecoveryInfo>> found;
    std::error_code error;
    for (fs::directory_iterator entry(FileUtil::ToNativePath(GetAutoSaveDir()), error), end; !error && entry != end;
         entry.increment(error))
    {
        const std::string name = entry->path().filename();
        if (name.starts_with(kSessionBeginning) && !FileLock::IsTaken(entry->path()))
            unlink(entry->path().c_str()); // left by a program that didn't end well
        wxString base;
        RecoveryInfo info;
        if (FileUtil::FromNativePath(entry->path()).EndsWith(kMetaEnding, &base) && ReadRecoveryInfo(base, info) &&
            matches(name, info) && !BelongsToAnother(info))
        {
            std::error_code ignored;
            found.emplace_back(entry->last_write_time(ignored), info);
        }
    }
    std::ranges::stable_sort(found, std::greater(), &std::pair<fs::file_time_type, RecoveryInfo>::first);

    std::vector<RecoveryInfo> copies;
    for (auto& [time, info] : found)
        copies.push_back(std::move(info));
    return copies;
}

} // namespace

wxString RecoveryInfo::GetDataPath() const
{
    return basePath + kDataEnding;
}

wxString GetAutoSaveDir()
{
    const wxString folder = UserDirs::State() + wxFileName::GetPathSeparator() + "recovery";
    mkdir(FileUtil::ToNativePath(folder).c_str(), 0700);
    return folder;
}

wxString SanitizeFilename(const wxString& path)
{
    wxString name = path;
    for (const char c : {'/', '\\', ':', '*', '?', '"', '<', '>', '|'})
        name.Replace(wxString(c), "_");
    return name;
}

wxString GetNamedAutoSavePath(const wxString& path, const wxString& prefix)
{
    return ChooseFreeBase("Velk_" + prefix + SanitizeFilename(path), path);
}

wxString GetNamedCobAutoSavePath(const wxString& path)
{
    return GetNamedAutoSavePath(path, "cob_");
}

wxString GetNamedAgentAutoSavePath(const wxString& path)
{
    return GetNamedAutoSavePath(path, "agent_");
}

const wxString& UntitledSessionToken()
{
    static const wxString token = wxString::Format("%lu-%lld_", static_cast<unsigned long>(getpid()),
                                                   static_cast<long long>(wxGetUTCTimeMillis().GetValue()));
    return token;
}

wxString GetUntitledAutoSavePath(int number, const wxString& prefix)
{
    return InAutoSaveDir(GetUntitledName(number, prefix));
}

bool Save(const Content& content, wxString& base)
{
    wxString target = base;
    if (target.empty() && content.documentPath.empty())
        target = ChooseFreeBase(GetUntitledName(content.number, content.prefix), wxString());
    else if (target.empty())
        target = GetNamedAutoSavePath(content.documentPath, content.prefix);
    if (!SaveCobBytes(target, FileUtil::AsBytes(content.bytes), content.documentPath, content.displayName, content.kind,
                      content.place, content.fileVersion))
        return false;
    base = target;
    return true;
}

bool SaveCobBytes(const wxString& base, std::span<const std::uint8_t> bytes, const wxString& documentPath,
                  const wxString& displayName, const wxString& kind, const wxString& place, const wxString& fileVersion)
{
    Session::Current().Hold();
    std::string description;
    for (const wxString& line :
         {documentPath, displayName, wxDateTime::Now().Format("%c"), kind, UntitledSessionToken(), place, fileVersion})
        description += OneLine(line).utf8_string() + "\n";

    const bool isNew = !Exists(base + kMetaEnding);
    wxString error;
    if (FileUtil::AtomicWrite(base + kDataEnding, bytes, error) &&
        FileUtil::AtomicWrite(base + kMetaEnding, FileUtil::AsBytes(description), error))
        return true;
    if (isNew)
        Cleanup(base);
    return false;
}

void Cleanup(const wxString& base)
{
    // The content goes last: it keeps other copies from taking the name.
    for (const char* ending : {kMetaEnding, kDataEnding}) {
        FileUtil::RemoveUnfinished(base + ending);
        unlink(FileUtil::ToNativePath(base + ending).c_str());
    }
}

bool ReadRecoveryInfo(const wxString& base, RecoveryInfo& info)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    if (!Exists(base + kDataEnding) || !FileUtil::ReadFile(base + kMetaEnding, bytes, error))
        return false;
    wxString description = FileUtil::DecodeUtf8OrLatin1(bytes.data(), bytes.size());
    description.Replace("\r\n", "\n");
    const wxArrayString lines = wxStringTokenize(description, "\r\n", wxTOKEN_RET_EMPTY);
    if (lines.size() < 3)
        return false;
    const auto lineAt = [&lines](std::size_t i) { return i < lines.size() ? lines[i] : wxString(); };
    info = {base, lineAt(0), lineAt(1), lineAt(2), lineAt(3), lineAt(4), lineAt(5), lineAt(6)};
    return true;
}

void DoLater(std::function<void()> job)
{
    Session::Current().Jobs().Add(std::move(job));
}

void Finish()
{
    Session::Current().Jobs().Finish();
}

void EndSession()
{
    Session::Current().End();
}

bool BelongsToAnother(const RecoveryInfo& info)
{
    return info.session != UntitledSessionToken() && FileLock::IsTaken(Session::LockPath(info.session));
}

std::vector<RecoveryInfo> FindNamedRecoveries(const wxString& path)
{
    return Find([&path](const std::string&, const RecoveryInfo& info) { return info.documentPath == OneLine(path); });
}

std::vector<RecoveryInfo> FindUntitledRecoveries(const wxString& prefix)
{
    const std::string start = ("Velk_" + prefix + "untitled_").utf8_string();
    return Find([&start](const std::string& name, const RecoveryInfo& info) {
        return name.starts_with(start) && info.documentPath.empty();
    });
}

bool ReadText(const RecoveryInfo& info, wxString& text, wxString& error)
{
    std::vector<std::uint8_t> bytes;
    if (!FileUtil::ReadFile(info.GetDataPath(), bytes, error))
        return false;
    text = FileUtil::DecodeUtf8OrLatin1(bytes.data(), bytes.size());
    return true;
}

} // namespace AutoRecovery
