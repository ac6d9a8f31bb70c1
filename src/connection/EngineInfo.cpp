#include "connection/EngineInfo.h"

#include "connection/RecentList.h"
#include "core/FileUtil.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <sstream>
#include <tuple>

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

struct ListeningSocket
{
    int port = 0;
    std::uint64_t inode = 0;
};

/// A number that makes up the whole text; nothing for any other text.
template<typename Number>
std::optional<Number> WholeNumber(std::string_view text, int base = 10)
{
    Number number = 0;
    const std::from_chars_result read = std::from_chars(text.data(), text.data() + text.size(), number, base);
    const bool whole = read.ec == std::errc() && read.ptr == text.data() + text.size();
    return whole ? std::optional(number) : std::nullopt;
}

/// Reads one line of the kernel's table of TCP sockets; nothing when the socket doesn't listen.
std::optional<ListeningSocket> ParseSocketLine(const std::string& line)
{
    constexpr std::string_view kListening = "0A";
    std::istringstream fields(line);
    std::string slot, local, remote, state, queues, timer, retransmits, user, timeout, inode;
    fields >> slot >> local >> remote >> state >> queues >> timer >> retransmits >> user >> timeout >> inode;
    const std::size_t colon = local.rfind(':');
    if (!fields || state != kListening || colon == std::string::npos)
        return std::nullopt;
    const auto port = WholeNumber<std::uint16_t>(std::string_view(local).substr(colon + 1), 16);
    const auto number = WholeNumber<std::uint64_t>(inode);
    if (!port || *port == 0 || !number)
        return std::nullopt;
    return ListeningSocket{*port, *number};
}

/// The listening sockets in a kernel table; nothing when there is no such table.
std::optional<std::vector<ListeningSocket>> ReadSocketTable(const fs::path& table)
{
    std::ifstream file(table);
    std::string line;
    if (!std::getline(file, line)) // the heading
        return std::nullopt;
    std::vector<ListeningSocket> sockets;
    while (std::getline(file, line)) {
        if (const auto socket = ParseSocketLine(line))
            sockets.push_back(*socket);
    }
    return sockets;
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
        if (const auto inode = WholeNumber<std::uint64_t>(number.substr(0, number.size() - 1)))
            inodes.insert(*inode);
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

bool IsEngine(const fs::path& process)
{
    const std::string program = LinkTarget(process / "exe");
    const std::string name = ToLower(std::string_view(program).substr(program.find_last_of("/\\") + 1));
    return std::ranges::count(EngineInfo::GetKnownEngineExecutables(), name) > 0;
}

int FindPort(const fs::path& process, const fs::path& mainDirectory)
{
    const std::set<std::uint64_t> sockets = SocketsOf(process);
    for (const char* table : {"net/tcp", "net/tcp6"}) {
        if (const int port = ListeningPortFromTable(process.parent_path() / table, sockets))
            return port;
    }
    return mainDirectory.empty() ? 0 : ReadPortFile(mainDirectory / "port");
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
    engine.port = FindPort(process, engine.mainDirectory);
    engine.available = engine.port > 0;
    if (!engine.available) {
        const std::string place = engine.mainDirectory.empty() ? "its main directory" : engine.mainDirectory.string();
        engine.unavailableReason = "Could not determine this copy's CAOS port (it has no listening socket and no "
                                   "readable \"port\" file in " +
                                   place + ").";
    }
    return engine;
}

} // namespace

int ListeningPortFromTable(const fs::path& table, const std::set<std::uint64_t>& inodes)
{
    for (const ListeningSocket& socket : ReadSocketTable(table).value_or(std::vector<ListeningSocket>())) {
        if (inodes.contains(socket.inode))
            return socket.port;
    }
    return 0;
}

bool IsPortListening(int port)
{
    bool known = false;
    for (const char* table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        const auto sockets = ReadSocketTable(table);
        if (sockets && std::ranges::count(*sockets, port, &ListeningSocket::port) > 0)
            return true;
        known = known || sockets;
    }
    return !known;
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
        const auto pid = WholeNumber<std::uint64_t>(process.filename().native());
        if (!pid || *pid == 0 || !IsEngine(process))
            continue;
        if (auto engine = ReadInstance(process, *pid))
            engines.push_back(std::move(*engine));
    }
    std::ranges::sort(engines, {},
                      [](const EngineInstance& engine) { return std::tie(engine.name, engine.directory.native()); });
    return engines;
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
