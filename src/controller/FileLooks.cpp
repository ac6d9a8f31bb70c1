#include "controller/FileLooks.h"

#include "core/CrashHandler.h"
#include "core/FileUtil.h"
#include "core/PostToApplication.h"

#include <wx/filename.h>

#include <mutex>
#include <sys/stat.h>
#include <system_error>
#include <thread>
#include <utility>

FileSig FileSig::Read(const std::filesystem::path& path)
{
    struct stat status = {};
    if (stat(path.c_str(), &status) != 0)
        return {};
    constexpr std::int64_t kSecond = 1'000'000'000;
    return {true, static_cast<std::uint64_t>(status.st_size), status.st_mtim.tv_sec * kSecond + status.st_mtim.tv_nsec};
}

/// Where threads leave their answers. A thread can outlive everything else of the program.
struct FileLooks::Mailbox
{
    std::mutex lock;
    bool isOpen = true;
};

FileLooks::FileLooks(Look look, std::function<void(const FileSignatures&)> onAnswer)
    : m_look(std::move(look)), m_onAnswer(std::move(onAnswer)), m_mailbox(std::make_shared<Mailbox>())
{}

FileLooks::~FileLooks()
{
    const std::lock_guard held(m_mailbox->lock);
    m_mailbox->isOpen = false;
}

void FileLooks::Start(const std::set<wxString>& files)
{
    std::map<wxString, Paths> folders;
    for (const wxString& file : files)
        folders[wxFileName(file).GetPath()][file] = FileUtil::ToNativePath(file);
    for (const auto& [folder, paths] : folders) {
        if (!m_awaited.contains(folder))
            Start(folder, paths);
    }
}

void FileLooks::Start(const wxString& folder, const Paths& paths)
{
    auto answer = m_guard.Wrap([this, folder](FileSignatures& now) { Take(folder, now); });
    const auto work = [look = m_look, mailbox = m_mailbox, paths, answer] {
        const CrashHandler::ThreadStack stack;
        FileSignatures now;
        for (const auto& [file, path] : paths)
            now[file] = look(path);
        const std::lock_guard held(mailbox->lock);
        if (mailbox->isOpen)
            PostToApplication([answer, now]() mutable { answer(now); });
    };
    try {
        std::thread(work).detach();
    } catch (const std::system_error&) {
        return; // The system has no thread left just now.
    }
    for (const auto& [file, path] : paths)
        m_awaited[folder].insert(file);
}

void FileLooks::Take(const wxString& folder, FileSignatures& now)
{
    const std::set<wxString> wanted = std::exchange(m_awaited[folder], {});
    m_awaited.erase(folder);
    std::erase_if(now, [&](const auto& file) { return !wanted.contains(file.first); });
    m_onAnswer(now);
}

std::optional<FileSig> FileLooks::LookNow(const wxString& file)
{
    Ignore(file);
    return m_urgent.Ask(FileUtil::ToNativePath(file), m_look);
}

void FileLooks::Ignore(const wxString& file)
{
    for (auto& [folder, files] : m_awaited)
        files.erase(file);
}
