#include "connection/EngineTarget.h"

#include <mutex>

using CreatureConnection::EngineInstance;

namespace EngineTarget {

namespace {

std::mutex g_lock; // guards what follows
std::optional<EngineInstance> g_selected;
std::optional<EngineInstance> g_connected;
GameVersion g_connectedGame = GameVersion::Unknown;

} // namespace

void Select(const EngineInstance& instance)
{
    const std::lock_guard held(g_lock);
    g_selected = instance;
}

void Clear()
{
    const std::lock_guard held(g_lock);
    g_selected.reset();
}

std::optional<EngineInstance> Current()
{
    const std::lock_guard held(g_lock);
    return g_selected;
}

void SetConnected(GameVersion game, const std::optional<EngineInstance>& copy)
{
    const std::lock_guard held(g_lock);
    g_connectedGame = game;
    g_connected = copy;
}

std::optional<EngineInstance> For(GameVersion game)
{
    const std::lock_guard held(g_lock);
    if (g_selected && IsNewerGame(game))
        return g_selected;
    return IsSameGameFamily(g_connectedGame, game) ? g_connected : std::nullopt;
}

void Update(const EngineInstance& found)
{
    const std::lock_guard held(g_lock);
    for (std::optional<EngineInstance>* copy : {&g_selected, &g_connected}) {
        if (*copy && IsSameCopy(*copy, found))
            *copy = found;
    }
}

void ApplyTo(CreatureConnection::ConnectionConfig& config)
{
    if (const std::optional<EngineInstance> selected = Current())
        ApplyTo(config, *selected);
}

void ApplyTo(CreatureConnection::ConnectionConfig& config, const EngineInstance& copy)
{
    if (!copy.name.empty()) {
        config.gameName = copy.name;
        config.nameIsDefault = false;
    }
    if (copy.port > 0) {
        config.port = copy.port;
        config.fixedPort = true;
        config.listener = copy.listener;
        config.pid = copy.pid;
    }
}

std::filesystem::path MachineCfgPath()
{
    const std::optional<EngineInstance> selected = Current();
    return selected ? selected->machineCfgPath : std::filesystem::path();
}

std::filesystem::path FindMachineCfgPath()
{
    const std::optional<EngineInstance> copy = For(GameVersion::Creatures3);
    return copy ? copy->machineCfgPath : CreatureConnection::EngineInfo::GetMachineCfgPath();
}

} // namespace EngineTarget
