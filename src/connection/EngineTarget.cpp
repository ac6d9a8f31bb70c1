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
    if (const std::optional<CreatureConnection::EngineInstance> selected = Current())
        ApplyTo(config, *selected);
}

void ApplyTo(CreatureConnection::ConnectionConfig& config, const CreatureConnection::EngineInstance& copy)
{
    if (!copy.name.empty()) {
        config.gameName = copy.name;
        config.nameIsDefault = false;
    }
    if (copy.port > 0) {
        config.port = copy.port;
        config.fixedPort = true;
    }
}

std::filesystem::path MachineCfgPath()
{
    const std::optional<CreatureConnection::EngineInstance> selected = Current();
    return selected ? selected->machineCfgPath : std::filesystem::path();
}

std::filesystem::path FindMachineCfgPath()
{
    const std::filesystem::path chosen = MachineCfgPath();
    return chosen.empty() ? CreatureConnection::EngineInfo::GetMachineCfgPath() : chosen;
}

} // namespace EngineTarget
