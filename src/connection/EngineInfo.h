#pragma once

#include "connection/ListeningSockets.h"
#include "core/MachineConfig.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace CreatureConnection {

/// One running copy of a game. `IsSameCopy` compares two.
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
    std::uint64_t listener = 0;   ///< the socket on which it takes scripts; 0 when unknown
    bool sharesItsFolder = false; ///< another copy of the same game runs there too
};

/// Whether both are the same running copy of a game, which may have been started again since: its folder and its game's
/// name decide. Where several share these, or the folder is unknown, the port does.
bool IsSameCopy(const std::optional<EngineInstance>& a, const std::optional<EngineInstance>& b);

/// Whether the copy still runs at the port where it was found. The system is asked, not the game.
bool IsStillThere(const EngineInstance& copy);

/// Whether what answers is where the copy was known to be. At another port it can be the copy, started again, but also
/// a second one from its folder: a command that was meant for the first isn't sent there.
bool IsAtSamePort(const std::optional<EngineInstance>& copy, const std::optional<EngineInstance>& answering);

/// Where a copy runs now: one of the running copies; or the given copy when it can't be seen from here, which is
/// when nobody can tell who has its port. Nothing when it has ended.
std::optional<EngineInstance> FindCopy(const std::vector<EngineInstance>& running, const EngineInstance& copy);

/// Notes which of the running copies share their folder with another.
void NoteSharedFolders(std::vector<EngineInstance>& running);

/// Finds the running copies of the newer games, and reads what their "machine.cfg" files say. Nothing here fails
/// loudly: what can't be read gives an empty or default result. Safe on every thread.
namespace EngineInfo {

/// The name of a newer game that doesn't tell its own.
inline constexpr const char* kUnknownGame = "Creatures Evolution Engine";

/// The user's running copies, sorted by name and directory. Those whose port can't be found are listed as unavailable.
std::vector<EngineInstance> EnumerateEngines();

/// The same for processes that are described somewhere other than in "/proc".
std::vector<EngineInstance> EnumerateEngines(const std::filesystem::path& processes);

/// Whether a process has ended or is just ending, when it may still have its sockets for a moment.
bool IsEnding(std::uint64_t pid);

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
