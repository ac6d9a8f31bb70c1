#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What an engine's "machine.cfg" says, by key, as the file's own bytes.
using MachineConfig = std::map<std::string, std::string, std::less<>>;

/// Reads lines of a quoted key and a value, quoted or not. Other lines are passed over; of two equal keys the later
/// one counts.
MachineConfig ParseMachineConfig(std::string_view text);

/// Reads the file of an engine. Nothing when it can't be read, or is far too large to be one.
std::optional<MachineConfig> ReadMachineConfigFile(const std::filesystem::path& file);

/// The existing folders that a key such as "Catalogue Directory" names: the main one, then the auxiliary ones in the
/// order of their numbers. Relative names start from `base`, the folder of the file.
std::vector<std::filesystem::path> MachineDirectories(const MachineConfig& config, std::string_view key,
                                                      const std::filesystem::path& base);
