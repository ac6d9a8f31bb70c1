#include "app/SingleInstance.h"

#include "core/FileUtil.h"
#include "core/ProjectInfo.h"

#include <wx/log.h>
#include <wx/sckipc.h>
#include <wx/utils.h>

#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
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

SingleInstance::SingleInstance(const wxString& runtimeFolder)
    : m_lockPath(runtimeFolder + "/" + ProjectInfo::kName + "-" + wxGetUserId()),
      m_socketPath(runtimeFolder + "/ipc.sock")
{}

SingleInstance::~SingleInstance()
{
    Release();
}

bool SingleInstance::Claim(FileHandler onFile)
{
    // The system gives the lock back when this process ends, however it ends.
    FileDescriptor lock(
        open(FileUtil::ToNativePath(m_lockPath).c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
    if (lock.IsOpen() && flock(lock.Get(), LOCK_EX | LOCK_NB) != 0)
        return false;
    m_lock = std::move(lock);

    const std::string socket = FileUtil::ToNativePath(m_socketPath).string();
    unlink(socket.c_str());
    // A longer path would become a nameless socket that every user of the machine can reach.
    if (socket.size() < sizeof(sockaddr_un::sun_path)) {
        const wxLogNull silence;
        m_server = std::make_unique<Server>(std::move(onFile));
        if (!m_server->Create(m_socketPath))
            m_server.reset();
    }
    return true;
}

void SingleInstance::Release()
{
    m_server.reset();
    m_lock.Close();
}

bool SingleInstance::TrySend(const std::vector<wxString>& files) const
{
    const wxLogNull silence;
    wxTCPClient client;
    const std::unique_ptr<wxConnectionBase> connection(client.MakeConnection("localhost", m_socketPath, kTopic));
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
        if (TrySend(files))
            return HandOver::Done;
        if (Claim(onFile))
            return HandOver::Claimed;
        std::this_thread::sleep_for(kPause);
    } while (std::chrono::steady_clock::now() < end);
    return HandOver::NoAnswer;
}
