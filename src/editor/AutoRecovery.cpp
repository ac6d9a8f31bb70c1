#include "editor/AutoRecovery.h"

#include "core/FileUtil.h"
#include "core/Sha256.h"
#include "core/UserDirs.h"
#include "editor/CaosEditorPanel.h"
#include "editor/EditorAutosave.h"
#include "editor/ScriptEditors.h"
#include "ui/IAppFrame.h"

#include <wx/datetime.h>
#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/time.h>
#include <wx/tokenzr.h>

#include <algorithm>
#include <climits>
#include <functional>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace AutoRecovery {

namespace {

constexpr char kDataEnding[] = ".autosave";
constexpr char kMetaEnding[] = ".autosave.meta";
constexpr std::size_t kMaxNameLength = NAME_MAX - (sizeof kMetaEnding - 1);

/// Each line of the description holds one text, whatever that contains.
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

wxString InAutoSaveDir(const wxString& name)
{
    return GetAutoSaveDir() + wxFileName::GetPathSeparator() + name;
}

/// Different paths can lead to one name, and long ones to none: those get a mark of their path.
wxString ChooseFreeBase(const wxString& prefix, const wxString& path)
{
    const std::string plain = ("Velk_" + prefix + SanitizeFilename(path)).utf8_string();
    const std::string mark = Sha256(FileUtil::AsBytes(path.utf8_string())).substr(0, 8);
    std::string name = plain.size() <= kMaxNameLength ? plain : std::string();
    for (int i = 1; name.empty() || wxFileExists(InAutoSaveDir(wxString::FromUTF8(name)) + kDataEnding); ++i) {
        const std::string ending = i == 1 ? mark : mark + "_" + std::to_string(i);
        name = Cut(plain, kMaxNameLength - ending.size() - 1) + "_" + ending;
    }
    return InAutoSaveDir(wxString::FromUTF8(name));
}

bool WritePair(const wxString& base, std::span<const std::uint8_t> data, const wxString& description)
{
    const bool isNew = !wxFileExists(base + kMetaEnding);
    wxString error;
    if (!FileUtil::AtomicWrite(base + kDataEnding, data, error))
        return false;
    const std::string text = description.utf8_string();
    if (FileUtil::AtomicWrite(base + kMetaEnding, FileUtil::AsBytes(text), error))
        return true;
    if (isNew)
        Cleanup(base);
    return false;
}

wxString Describe(const wxString& documentPath, const wxString& displayName)
{
    return OneLine(documentPath) + "\n" + OneLine(displayName) + "\n" + wxDateTime::Now().Format("%c") + "\n";
}

/// All copies that match, newest first.
std::vector<RecoveryInfo> Find(const std::function<bool(const std::string& name, const RecoveryInfo&)>& matches)
{
    std::vector<std::pair<fs::file_time_type, RecoveryInfo>> found;
    std::error_code error;
    for (fs::directory_iterator entry(FileUtil::ToNativePath(GetAutoSaveDir()), error), end; !error && entry != end;
         entry.increment(error))
    {
        wxString base;
        RecoveryInfo info;
        if (FileUtil::FromNativePath(entry->path()).EndsWith(kMetaEnding, &base) && ReadRecoveryInfo(base, info) &&
            matches(entry->path().filename(), info))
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

wxString GetNamedAutoSavePath(const wxString& path)
{
    return ChooseFreeBase(wxString(), path);
}

wxString GetNamedCobAutoSavePath(const wxString& path)
{
    return ChooseFreeBase("cob_", path);
}

wxString GetNamedAgentAutoSavePath(const wxString& path)
{
    return ChooseFreeBase("agent_", path);
}

const wxString& UntitledSessionToken()
{
    static const wxString token = wxString::Format("%lu-%lld_", static_cast<unsigned long>(getpid()),
                                                   static_cast<long long>(wxGetUTCTimeMillis().GetValue()));
    return token;
}

wxString GetUntitledAutoSavePath(int number, const wxString& prefix)
{
    return InAutoSaveDir("Velk_" + prefix + "untitled_" + UntitledSessionToken() + wxString::Format("%d", number));
}

bool SaveText(const wxString& base, std::string_view text, const wxString& documentPath, const wxString& displayName)
{
    return WritePair(base, FileUtil::AsBytes(text), Describe(documentPath, displayName));
}

bool SaveCobBytes(const wxString& base, std::span<const std::uint8_t> bytes, const wxString& documentPath,
                  const wxString& displayName, const wxString& kind)
{
    return WritePair(base, bytes, Describe(documentPath, displayName) + kind + "\n");
}

void Cleanup(const wxString& base)
{
    for (const char* ending : {kDataEnding, kMetaEnding})
        unlink(FileUtil::ToNativePath(base + ending).c_str());
}

bool ReadRecoveryInfo(const wxString& base, RecoveryInfo& info)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    if (!wxFileExists(base + kDataEnding) || !FileUtil::ReadFile(base + kMetaEnding, bytes, error))
        return false;
    wxString description = FileUtil::DecodeUtf8OrLatin1(bytes.data(), bytes.size());
    description.Replace("\r\n", "\n");
    const wxArrayString lines = wxStringTokenize(description, "\r\n", wxTOKEN_RET_EMPTY);
    if (lines.size() < 3)
        return false;
    info = {base, lines[0], lines[1], lines[2], lines.size() > 3 ? lines[3] : wxString()};
    return true;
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

bool AskToRecover(wxWindow* parent, const wxString& what, const wxString& title, const RecoveryInfo& info)
{
    const int answer = wxMessageBox("Recover " + what + " from the backup made on " + info.savedAt + "?", title,
                                    wxYES_NO | wxICON_QUESTION, parent);
    if (answer == wxNO)
        Cleanup(info.basePath);
    return answer == wxYES;
}

void CheckUntitledRecovery(IAppFrame& frame)
{
    for (const RecoveryInfo& info : FindUntitledRecoveries()) {
        const wxString what = "\"" + info.displayName + "\"";
        if (!AskToRecover(frame.GetFrame(), what, "Recover Unsaved Document", info))
            continue;
        wxString text;
        wxString error;
        if (!ReadText(info, text, error)) {
            frame.AppendError("Couldn't recover " + what + ". Recovery error: " + error + ".");
        } else if (CaosEditorPanel* editor = CreateNewEditor(frame, info.displayName, true)) {
            editor->SetContent(text, false);
            editor->SetModified(true);
            editor->Autosave().Adopt(info.basePath);
        }
    }
}

} // namespace AutoRecovery
