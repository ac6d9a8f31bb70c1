#include "connection/EngineInfo.h"

#include "connection/ListeningSockets.h"
#include "connection/RecentList.h"
#include "core/FileUtil.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace CreatureConnection {

namespace {

namespace fs = std::filesystem;

constexpr int kDefaultPort = 20001;
constexpr const char* kProcesses = "/proc";

RecentList<EngineInstance>& RecentEngines()
{
    static RecentList<EngineInstance> recent;
    return recent;
}

/// Where a symbolic link leads, as it is written; empty when it can't be read.
std::string LinkTarget(const fs::path& link)
{
    std::error_code failure;
    return fs::read_symlink(link, failure).string();
}

/// What is in a directory; empty when it can't be read.
std::vector<fs::path> Entries(const fs::path& directory)
{
    std::vector<fs::path> entries;
    std::error_code failure;
    for (fs::directory_iterator entry(directory, failure); !failure && entry != fs::directory_iterator();
         entry.increment(failure))
        entries.push_back(entry->path());
    return entries;
}

std::set<std::uint64_t> SocketsOf(const fs::path& process)
{
    constexpr std::string_view kPrefix = "socket:[";
    std::set<std::uint64_t> inodes;
    for (const fs::path& descriptor : Entries(process / "fd")) {
        const std::string target = LinkTarget(descriptor);
        if (!target.starts_with(kPrefix) || !target.ends_with(']'))
            continue;
        const std::string_view number = std::string_view(target).substr(kPrefix.size());
        std::uint64_t inode = 0;
        if (ReadWhole(number.substr(0, number.size() - 1), inode))
            inodes.insert(inode);
    }
    return inodes;
}

/// The port at the start of a file, from 1 to 65535; 0 for none.
int ReadPortFile(const fs::path& file)
{
    std::vector<std::uint8_t> bytes;
    wxString error;
    int port = 0;
    if (FileUtil::ReadFile(FileUtil::FromNativePath(file), bytes, error))
        TryParseInt(FileUtil::AsText(bytes), port);
    return port >= 1 && port <= 65535 ? port : 0;
}

bool IsOwnEngine(const fs::path& process)
{
    struct stat status = {};
    if (stat(process.c_str(), &status) != 0 || status.st_uid != geteuid())
        return false;
    const std::string program = LinkTarget(process / "exe");
    const std::string name = ToLower(std::string_view(program).substr(program.find_last_of("/\\") + 1));
    return std::ranges::count(EngineInfo::GetKnownEngineExecutables(), name) > 0;
}

/// Finds out where the process takes scripts.
void FindPort(const fs::path& process, EngineInstance& engine)
{
    const std::set<std::uint64_t> own = SocketsOf(process);
    const int announced = engine.mainDirectory.empty() ? 0 : ReadPortFile(engine.mainDirectory / "port");
    bool isTaken = false;
    for (const char* table : {"net/tcp", "net/tcp6"}) {
        for (const ListeningSocket& socket : ReadSocketTable(process.parent_path() / table)) {
            if (own.contains(socket.inode)) {
                engine.port = socket.port;
                engine.listener = socket.inode;
                return;
            }
            isTaken = isTaken || socket.port == announced;
        }
    }
    // Another program may have the port that its file names. A game that has just begun has no socket yet.
    const bool isReadable = !Entries(process / "fd").empty();
    if (!isTaken || !isReadable)
        engine.port = announced;
}

/// Describes the copy of a game that a process runs; nothing when its directory has no machine.cfg.
std::optional<EngineInstance> ReadInstance(const fs::path& process, std::uint64_t pid)
{
    std::error_code failure;
    EngineInstance engine;
    engine.pid = pid;
    engine.directory = fs::canonical(process / "cwd", failure);
    engine.machineCfgPath = engine.directory / "machine.cfg";
    if (failure || !fs::is_regular_file(engine.machineCfgPath, failure))
        return std::nullopt;

    engine.name = EngineInfo::GetGameName(engine.machineCfgPath);
    engine.mainDirectory = EngineInfo::GetGameDirectory("Main Directory", engine.machineCfgPath);
    FindPort(process, engine);
    engine.available = engine.port > 0;
    if (!engine.available) {
        const std::string place = engine.mainDirectory.empty() ? "its main directory" : engine.mainDirectory.string();
        engine.unavailableReason = "Could not determine this copy's CAOS port (it has no listening socket and no "
                                   "readable \"port\" file in " +
                                   place + ").";
    }
    return engine;
}

/// What tells copies apart, as long as no two run in one folder.
auto PlaceOf(const EngineInstance& engine)
{
    return std::tie(engine.name, engine.directory.native());
}

} // namespace

bool IsSameCopy(const std::optional<EngineInstance>& a, const std::optional<EngineInstance>& b)
{
    if (!a || !b)
        return !a && !b;
    const bool portDecides = a->directory.empty() || a->sharesItsFolder || b->sharesItsFolder;
    return PlaceOf(*a) == PlaceOf(*b) && (a->port == b->port || !portDecides);
}

bool IsStillThere(const EngineInstance& copy)
{
    if (copy.port <= 0)
        return false;
    const Listener listener = FindListener(copy.port);
    const bool isKnown = copy.listener != 0 && listener.state != Listener::Unknown;
    return isKnown ? listener.inode == copy.listener : listener.state != Listener::Nobody;
}

bool IsAtSamePort(const std::optional<EngineInstance>& copy, const std::optional<EngineInstance>& answering)
{
    return !copy || copy->port <= 0 || (answering && answering->port == copy->port);
}

std::optional<EngineInstance> FindCopy(const std::vector<EngineInstance>& running, const EngineInstance& copy)
{
    const auto same =
        std::ranges::find_if(running, [&](const EngineInstance& other) { return IsSameCopy(copy, other); });
    if (same != running.end())
        return *same;
    const bool wasSeen = copy.pid != 0;
    const bool isTaken = std::ranges::count(running, copy.port, &EngineInstance::port) > 0;
    return wasSeen || isTaken || !IsStillThere(copy) ? std::nullopt : std::optional(copy);
}

void NoteSharedFolders(std::vector<EngineInstance>& running)
{
    for (EngineInstance& engine : running)
        engine.sharesItsFolder = std::ranges::count(running, PlaceOf(engine), PlaceOf) > 1;
}

namespace EngineInfo {

std::vector<EngineInstance> EnumerateEngines()
{
    const std::vector<EngineInstance> engines = EnumerateEngines(kProcesses);
    RecentEngines().Set(engines);
    return engines;
}

std::vector<EngineInstance> EnumerateEngines(const fs::path& processes)
{
    std::vector<EngineInstance> engines;
    for (const fs::path& process : Entries(processes)) {
        std::uint64_t pid = 0;
        if (!ReadWhole(process.filename().native(), pid) || pid == 0 || !IsOwnEngine(process))
            continue;
        if (auto engine = ReadInstance(process, pid))
            engines.push_back(std::move(*engine));
    }
    std::ranges::sort(engines, {}, PlaceOf);
    NoteSharedFolders(engines);
    return engines;
}

bool IsEnding(std::uint64_t pid)
{
    constexpr unsigned kExiting = 4; // "PF_EXITING" of the kernel: set before it closes the process's sockets
    std::ifstream file(fs::path(kProcesses) / std::to_string(pid) / "stat");
    const std::string text(std::istreambuf_iterator<char>(file), {});
    std::istringstream fields(text.substr(text.rfind(')') + 1)); // after the program's name, which may hold anything
    std::string state, parent, group, session, terminal, foreground;
    unsigned flags = kExiting;
    fields >> state >> parent >> group >> session >> terminal >> foreground >> flags;
    return (flags & kExiting) != 0;
}

const std::vector<std::string>& GetKnownEngineExecutables()
{
    static const std::vector<std::string> names = {
        "engine.exe", "dockingstation.exe", "creatures3.exe", "lc2e.exe", "c2e.exe",
        "engine",     "dockingstation",     "creatures3",     "lc2e",     "c2e"};
    return names;
}

int GetEnginePort()
{
    const char* home = std::getenv("HOME");
    const int port = home ? ReadPortFile(fs::path(home) / ".creaturesengine/port") : 0;
    return port != 0 ? port : kDefaultPort;
}

fs::path GetEnginePath()
{
    const std::vector<EngineInstance> engines = RecentEngines().Get([] { return EnumerateEngines(kProcesses); });
    auto engine = std::ranges::find(engines, GetEnginePort(), &EngineInstance::port);
    if (engine == engines.end())
        engine = std::ranges::find_if(engines, [](const EngineInstance& copy) { return copy.port > 0; });
    return engine == engines.end() ? fs::path() : engine->directory;
}

} // namespace EngineInfo
} // namespace CreatureConnection
