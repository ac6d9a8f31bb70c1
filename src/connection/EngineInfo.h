#pragma once

#include "core/MachineConfig.h"

#include <cstdint>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace CreatureConnection {

/// One running copy of a newer game (Creatures 3 / Docking Station, Creatures Village, Sea-Monkeys).
struct EngineInstance
{
    std::string name; ///< the game's name, from its machine.cfg
    std::filesystem::path directory;
    std::filesystem::path machineCfgPath;
    std::filesystem::path mainDirectory;
    std::uint64_t pid = 0;
    int port = 0; ///< where it takes scripts; 0 when unknown
    bool available = true;
    std::string unavailableReason;

    bool operator==(const EngineInstance&) const = default;
};

/// The port on which one of these sockets listens, from a kernel table such as /proc/net/tcp; 0 for none.
int ListeningPortFromTable(const std::filesystem::path& table, const std::set<std::uint64_t>& inodes);

/// Whether some program of this computer listens on the port. True also when that can't be found out.
bool IsPortListening(int port);

/// Finds the running copies of the newer games, and reads what their "machine.cfg" files say. Nothing here fails
/// loudly: what can't be read gives an empty or default result. Safe on every thread.
namespace EngineInfo {

/// The running copies, sorted by name and directory. Those whose port can't be found are listed as unavailable.
std::vector<EngineInstance> EnumerateEngines();

/// The same for processes that are described elsewhere than in "/proc".
std::vector<EngineInstance> EnumerateEngines(const std::filesystem::path& processes);

/// The names, in lower case, that the games' programs have.
const std::vector<std::string>& GetKnownEngineExecutables();

/// The port that the user's engine port file names; 20001 without one.
int GetEnginePort();

/// The directory of the copy on the user's port, else of the first that has a port, else empty. Looks at the running
/// processes at most once a second.
std::filesystem::path GetEnginePath();

/// The machine.cfg in that directory; with an empty one, that of the copy `GetEnginePath` finds. Empty for none.
std::filesystem::path GetMachineCfgPath(const std::filesystem::path& directory = {});

/// The settings in a machine.cfg, as game text. An empty path stands for `GetMachineCfgPath()`. False when there is no
/// such file; `values` then stays as it was.
bool ReadMachineConfig(MachineConfig& values, const std::filesystem::path& machineCfgPath);

/// The name of the game that the machine.cfg belongs to, never empty. An empty path as for `ReadMachineConfig`.
std::string GetGameName(const std::filesystem::path& machineCfgPath);

/// The directory that a machine.cfg gives for a key such as "Main Directory"; empty for none. An empty path as for
/// `ReadMachineConfig`. (The key isn't a `std::string`, so that swapped arguments don't compile.)
std::filesystem::path GetGameDirectory(std::string_view key, const std::filesystem::path& machineCfgPath);

} // namespace EngineInfo
} // namespace CreatureConnection
