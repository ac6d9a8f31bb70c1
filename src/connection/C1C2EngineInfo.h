#pragma once

#include "connection/EngineInfo.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <stop_token>
#include <string>
#include <vector>

namespace CreatureConnection::EngineInfo {

/// The ports on which bridges to Creatures 1 and 2 are looked for.
inline constexpr int kFirstC1C2Port = 20101;
inline constexpr int kLastC1C2Port = 20110;

/// What the bridge on one port says about its game.
struct C1C2Engine
{
    int game = 0; ///< 1 or 2
    int port = 0;
    std::uint64_t pid = 0;
    bool wine = false;
    std::string title;
    std::string build;
    std::string world;
    std::map<std::string, std::string> unix; ///< directories, such as "user.Main Directory"
    std::uint64_t listener = 0;              ///< the bridge's socket; 0 when unknown
};

/// Asks one port which game it serves. Takes a second at most, or `timeoutMs` if that is less. On false `error` says
/// why.
bool QueryC1C2Engine(int port, C1C2Engine& engine, int timeoutMs, std::string& error, std::stop_token stop = {});

/// The bridges that answer, in the order of their ports. `timeoutMs` is for each port.
std::vector<C1C2Engine> EnumerateC1C2Engines(int timeoutMs, std::stop_token stop = {});

/// The same bridges, described as running copies of their games.
std::vector<EngineInstance> EnumerateC1C2Copies(std::stop_token stop = {});

/// A directory that a running Creatures 1 or 2 (`game`) reports under a key such as "install.Main Directory"; empty for
/// none. Asks the bridges at most once a second.
std::filesystem::path GetC1C2EnginePath(int game, const std::string& key);

/// The user's directory of that game for a name such as "Main Directory", ending in "/"; empty for none.
std::filesystem::path GetC2Directory(int game, const std::string& directoryName);

} // namespace CreatureConnection::EngineInfo
