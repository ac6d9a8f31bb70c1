#include "connection/EngineInfo.h"

#include <array>
#include <utility>

namespace CreatureConnection::EngineInfo {

namespace {

/// The game that a directory's name suggests; empty for none.
std::string GameFromDirectory(std::string_view directory)
{
    constexpr std::array<std::pair<std::string_view, std::string_view>, 6> kGames = {{
        {"Docking Station", "Docking Station"},
        {"Creatures 3", "Creatures 3"},
        {"Creatures Village", "Creatures Village"},
        {"Creatures Adventures", "Creatures Village"},
        {"Sea-Monkeys", "Sea-Monkeys"},
        {"Sea Monkeys", "Sea-Monkeys"},
    }};
    for (const auto& [words, game] : kGames) {
        if (directory.find(words) != std::string_view::npos)
            return std::string(game);
    }
    return {};
}

/// The text of a key; empty when it is missing.
std::string Value(const MachineConfig& config, std::string_view key)
{
    const auto entry = config.find(key);
    return entry == config.end() ? std::string() : entry->second;
}

/// Whether the path begins at a root, as written on Linux or Windows.
bool IsRooted(std::string_view path)
{
    return path.starts_with('/') || path.starts_with('\\') || (path.size() > 1 && path[1] == ':');
}

} // namespace

std::filesystem::path GetMachineCfgPath(const std::filesystem::path& directory)
{
    const std::filesystem::path found = directory.empty() ? GetEnginePath() : directory;
    return found.empty() ? found : found / "machine.cfg";
}

bool ReadMachineConfig(MachineConfig& values, const std::filesystem::path& machineCfgPath)
{
    const std::filesystem::path file = machineCfgPath.empty() ? GetMachineCfgPath() : machineCfgPath;
    std::optional<MachineConfig> config = ReadMachineConfigFile(file);
    if (config)
        values = std::move(*config);
    return config.has_value();
}

std::string GetGameName(const std::filesystem::path& machineCfgPath)
{
    MachineConfig config;
    ReadMachineConfig(config, machineCfgPath);
    std::string name = Value(config, "Game Name");
    for (const char* key : {"Main Directory", "Game Directory"}) {
        if (name.empty())
            name = GameFromDirectory(Value(config, key));
    }
    return name.empty() ? kUnknownGame : name;
}

std::filesystem::path GetGameDirectory(std::string_view key, const std::filesystem::path& machineCfgPath)
{
    const std::filesystem::path file = machineCfgPath.empty() ? GetMachineCfgPath() : machineCfgPath;
    MachineConfig config;
    if (file.empty() || !ReadMachineConfig(config, file))
        return {};
    const std::string directory = Value(config, key);
    if (directory.empty())
        return {};
    return (IsRooted(directory) ? std::filesystem::path(directory) : file.parent_path() / directory).lexically_normal();
}

} // namespace CreatureConnection::EngineInfo
