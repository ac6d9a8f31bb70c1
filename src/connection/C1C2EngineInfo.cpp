#include "connection/C1C2EngineInfo.h"

#include "connection/BridgeProtocol.h"
#include "connection/RecentList.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace CreatureConnection::EngineInfo {

namespace {

constexpr int kMaxQueryMs = 1000;

std::map<std::string, std::string> ParseProperties(std::string_view text)
{
    std::map<std::string, std::string> properties;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        const std::size_t equals = line.find('=');
        if (equals != std::string_view::npos)
            properties.insert_or_assign(std::string(line.substr(0, equals)), std::string(line.substr(equals + 1)));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return properties;
}

C1C2Engine ReadEngine(std::map<std::string, std::string> properties, int port)
{
    constexpr std::string_view kPathPrefix = "unix.";
    C1C2Engine engine;
    engine.port = port;
    TryParseInt(properties["game"], engine.game);
    const std::string_view pid = Trim(properties["pid"]);
    std::from_chars(pid.data(), pid.data() + pid.size(), engine.pid);
    engine.wine = properties["wine"] == "1";
    engine.title = properties["title"];
    engine.build = properties["build"];
    engine.world = properties["world"];
    for (const auto& [key, value] : properties) {
        if (key.starts_with(kPathPrefix) && !value.empty())
            engine.unix[key.substr(kPathPrefix.size())] = value;
    }
    return engine;
}

std::vector<C1C2Engine> ScanPorts(int timeoutMs, const std::stop_token& stop)
{
    std::vector<C1C2Engine> engines;
    for (int port = kFirstC1C2Port; port <= kLastC1C2Port && !stop.stop_requested(); ++port) {
        C1C2Engine engine;
        std::string error;
        if (QueryC1C2Engine(port, engine, timeoutMs, error, stop))
            engines.push_back(std::move(engine));
    }
    return engines;
}

RecentList<C1C2Engine>& RecentEngines()
{
    static RecentList<C1C2Engine> recent;
    return recent;
}

} // namespace

bool QueryC1C2Engine(int port, C1C2Engine& engine, int timeoutMs, std::string& error, std::stop_token stop)
{
    const int timeout = std::min(timeoutMs, kMaxQueryMs);
    const std::uint64_t listener = FindListener(port).inode; // before asking: somebody else may have the port later
    const std::string request = detail::BuildC1C2Request("INFO", "", 0);
    std::string text;
    C1C2Reply reply;
    bool reached = false;
    if (!detail::SendC1C2Request(port, request, timeout, timeout, text, error, reached, std::move(stop)) ||
        !detail::ParseC1C2Reply(text, reply, error))
        return false;
    if (reply.status != "OK") {
        error = "Port " + std::to_string(port) + " refused INFO: " + reply.body.Text();
        return false;
    }
    C1C2Engine found = ReadEngine(ParseProperties(reply.body.Text()), port);
    if (found.game != 1 && found.game != 2) {
        error = "Port " + std::to_string(port) + " does not name Creatures 1 or 2";
        return false;
    }
    found.listener = listener;
    engine = std::move(found);
    return true;
}

std::vector<C1C2Engine> EnumerateC1C2Engines(int timeoutMs, std::stop_token stop)
{
    const std::vector<C1C2Engine> engines = ScanPorts(timeoutMs, stop);
    if (!stop.stop_requested())
        RecentEngines().Set(engines);
    return engines;
}

std::vector<EngineInstance> EnumerateC1C2Copies(std::stop_token stop)
{
    std::vector<EngineInstance> copies;
    for (C1C2Engine& engine : EnumerateC1C2Engines(kMaxQueryMs, std::move(stop))) {
        EngineInstance& copy = copies.emplace_back();
        copy.name = GameLabel(engine.game);
        const std::string& worlds = engine.unix["user.Main Directory"];
        copy.directory = worlds.empty() ? engine.unix["install.Main Directory"] : worlds;
        copy.pid = engine.pid;
        copy.port = engine.port;
        copy.listener = engine.listener;
    }
    NoteSharedFolders(copies);
    return copies;
}

std::filesystem::path GetC1C2EnginePath(int game, const std::string& key)
{
    const std::vector<C1C2Engine> engines = RecentEngines().Get([] { return ScanPorts(kMaxQueryMs, {}); });
    const auto engine = std::ranges::find(engines, game, &C1C2Engine::game);
    if (engine == engines.end())
        return {};
    const auto path = engine->unix.find(key);
    return path == engine->unix.end() ? std::filesystem::path() : std::filesystem::path(path->second);
}

std::filesystem::path GetC2Directory(int game, const std::string& directoryName)
{
    const std::filesystem::path directory = GetC1C2EnginePath(game, "user." + directoryName);
    return directory.empty() ? directory : directory / "";
}

} // namespace CreatureConnection::EngineInfo
