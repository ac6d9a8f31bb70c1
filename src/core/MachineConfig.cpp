#include "core/MachineConfig.h"

#include "core/FileUtil.h"

#include <utility>

namespace {

std::optional<std::pair<std::string_view, std::string_view>> ParseLine(std::string_view line)
{
    const std::size_t keyStart = line.find('"');
    const std::size_t keyEnd = keyStart == std::string_view::npos ? keyStart : line.find('"', keyStart + 1);
    if (keyEnd == std::string_view::npos)
        return std::nullopt;
    const std::size_t valueStart = line.find_first_not_of(" \t", keyEnd + 1);
    if (valueStart == std::string_view::npos)
        return std::nullopt;

    std::string_view value = line.substr(valueStart);
    if (value.starts_with('"'))
        value = value.substr(1, value.find('"', 1) - 1);
    value = value.substr(0, value.find_last_not_of(" \t\r\n") + 1);
    return std::pair(line.substr(keyStart + 1, keyEnd - keyStart - 1), value);
}

} // namespace

MachineConfig ParseMachineConfig(std::string_view text)
{
    MachineConfig config;
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        if (const auto entry = ParseLine(text.substr(0, end)))
            config.insert_or_assign(std::string(entry->first), std::string(entry->second));
        text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
    }
    return config;
}

std::optional<MachineConfig> ReadMachineConfigFile(const std::filesystem::path& file)
{
    constexpr std::uint64_t kMaxSize = 1 << 20;
    std::vector<std::uint8_t> bytes;
    wxString error;
    if (!FileUtil::ReadFile(FileUtil::FromNativePath(file), bytes, error, kMaxSize))
        return std::nullopt;
    return ParseMachineConfig(FileUtil::AsText(bytes));
}

std::vector<std::filesystem::path> MachineDirectories(const MachineConfig& config, std::string_view key,
                                                      const std::filesystem::path& base)
{
    constexpr int kMaxAuxiliary = 10;
    std::vector<std::filesystem::path> directories;
    for (int number = 0; number <= kMaxAuxiliary; ++number) {
        const std::string prefix = number == 0 ? std::string() : "Auxiliary " + std::to_string(number) + " ";
        const auto entry = config.find(prefix + std::string(key));
        if (entry == config.end() && number > 0)
            break;
        if (entry == config.end() || entry->second.empty())
            continue;
        const std::filesystem::path directory = (base / entry->second).lexically_normal();
        std::error_code failure;
        if (std::filesystem::is_directory(directory, failure))
            directories.push_back(directory);
    }
    return directories;
}
