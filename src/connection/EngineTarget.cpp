#include "connection/EngineTarget.h"

#include <mutex>

namespace EngineTarget {

namespace {

std::mutex g_lock; // guards g_selected
std::optional<CreatureConnection::EngineInstance> g_selected;

} // namespace

void Select(const CreatureConnection::EngineInstance& instance)
{
    const std::lock_guard held(g_lock);
    g_selected = instance;
}

void Clear()
{
    const std::lock_guard held(g_lock);
    g_selected.reset();
}

std::optional<CreatureConnection::EngineInstance> Current()
{
    const std::lock_guard held(g_lock);
    return g_selected;
}

void ApplyTo(CreatureConnection::ConnectionConfig& config)
{
    const std::optional<CreatureConnection::EngineInstance> selected = Current();
    if (!selected)
        return;
    if (!selected->name.empty()) {
        config.gameName = selected->name;
        config.nameIsDefault = false;
    }
    if (selected->port > 0) {
        config.port = selected->port;
        config.fixedPort = true;
    }
}

std::filesystem::path MachineCfgPath()
{
    const std::optional<CreatureConnection::EngineInstance> selected = Current();
    return selected ? selected->machineCfgPath : std::filesystem::path();
}

} // namespace EngineTarget
