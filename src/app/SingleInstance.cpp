#include "app/SingleInstance.h"

#include "core/FileUtil.h"
#include "core/ProjectInfo.h"

#include <wx/log.h>
#include <wx/sckipc.h>
#include <wx/utils.h>

#include <chrono>
#include <fcntl.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr const char* kTopic = "FileOpen";
constexpr std::chrono::seconds kPatience(10);
constexpr std::chrono::milliseconds kPause(100);

class FileConnection : public wxTCPConnection
{
public:
    explicit FileConnection(const SingleInstance::FileHandler& onFile) : m_onFile(onFile) {}

    bool OnExec(const wxString& topic, const wxString& path) override
    {
        if (topic != kTopic)
            return false;
        m_onFile(path);
        return true;
    }

private:
    SingleInstance::FileHandler m_onFile;
};

/// Runs one of the system's operations on a lock of the whole file. Earlier versions respect this kind of lock.
bool OperateOnLock(int file, int operation, struct flock& lock)
{
    lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    return fcntl(file, operation, &lock) == 0;
}

/// Whether another process has locked the file.
bool IsLocked(const wxString& path)
{
    const FileDescriptor file(open(FileUtil::ToNativePath(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct flock lock;
    return file.IsOpen() && OperateOnLock(file.Get(), F_OFD_GETLK, lock) && lock.l_type != F_UNLCK;
}

} // namespace

class SingleInstance::Server : public wxTCPServer
{
public:
    explicit Server(FileHandler onFile) : m_onFile(std::move(onFile)) {}

    wxConnectionBase* OnAcceptConnection(const wxString& topic) override
    {
        return topic == kTopic ? new FileConnection(m_onFile) : nullptr;
    }

private:
    FileHandler m_onFile;
};

SingleInstance::SingleInstance(const wxString& runtimeFolder, const wxString& homeFolder, const wxString& dataFolder)
{
    const wxString lockName = wxString("/") + ProjectInfo::kName + "-" + wxGetUserId();
    m_lockPath = runtimeFolder + lockName;
    m_socketPath = runtimeFolder + "/ipc.sock";
    m_earlierLockPath = homeFolder + lockName;
    m_earlierSocketPath = dataFolder + "/ipc.sock";
}

SingleInstance::~SingleInstance()
{
    Release();
}

bool SingleInstance::Claim(FileHandler onFile)
{
    // The system gives the lock back when this process ends, however it ends.
    FileDescriptor file(
        open(FileUtil::ToNativePath(m_lockPath).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
    struct flock lock;
    if ((file.IsOpen() && !OperateOnLock(file.Get(), F_OFD_SETLK, lock)) || IsLocked(m_earlierLockPath))
        return false;
    m_lock = std::move(file);
    if (m_lock.IsOpen())
        Listen(std::move(onFile));
    return true;
}

void SingleInstance::Listen(FileHandler onFile)
{
    const std::string socket = FileUtil::ToNativePath(m_socketPath).string();
    unlink(socket.c_str()); // left by a program that didn't end well
    // A longer path would become a nameless socket that every user of the machine can reach.
    if (socket.size() >= sizeof(sockaddr_un::sun_path))
        return;
    const wxLogNull silence;
    m_server = std::make_unique<Server>(std::move(onFile));
    if (!m_server->Create(m_socketPath))
        m_server.reset();
}

void SingleInstance::Release()
{
    m_server.reset();
    m_lock.Close();
}

bool SingleInstance::TrySend(const wxString& socket, const std::vector<wxString>& files) const
{
    const wxLogNull silence;
    wxTCPClient client;
    const std::unique_ptr<wxConnectionBase> connection(client.MakeConnection("localhost", socket, kTopic));
    if (!connection)
        return false;
    for (const wxString& file : files) {
        const std::string path = file.utf8_string();
        if (!connection->Execute(path.c_str(), path.size() + 1, wxIPC_UTF8TEXT))
            return false;
    }
    return true;
}

SingleInstance::HandOver SingleInstance::Send(const std::vector<wxString>& files, FileHandler onFile)
{
    const auto end = std::chrono::steady_clock::now() + kPatience;
    do {
        if (TrySend(m_socketPath, files) || TrySend(m_earlierSocketPath, files))
            return HandOver::Done;
        if (Claim(onFile))
            return HandOver::Claimed;
        std::this_thread::sleep_for(kPause);
    } while (std::chrono::steady_clock::now() < end);
    return HandOver::NoAnswer;
}
