#include "patches/core/PatchCatalog.h"

#include "core/Fnv1a.h"
#include "core/TextUtil.h"
#include "patches/core/PatchLines.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <optional>

namespace WorldPatch {

namespace {

constexpr std::size_t kNobody = static_cast<std::size_t>(-1);

/// For each entry the entries that it requires, or `kNobody` where there is no such patch.
std::vector<std::vector<std::size_t>> FindRequirements(const std::vector<CatalogEntry>& catalog)
{
    std::map<std::string, std::size_t> indices;
    for (std::size_t i = 0; i < catalog.size(); ++i)
        indices.try_emplace(ToLower(catalog[i].name), i);

    std::vector<std::vector<std::size_t>> requirements(catalog.size());
    for (std::size_t i = 0; i < catalog.size(); ++i) {
        for (const std::string& name : catalog[i].metadata.required) {
            const auto found = indices.find(ToLower(name));
            requirements[i].push_back(found == indices.end() ? kNobody : found->second);
        }
    }
    return requirements;
}

class ChoiceResolver
{
public:
    explicit ChoiceResolver(const std::vector<CatalogEntry>& catalog)
        : m_catalog(catalog), m_requirements(FindRequirements(catalog)), m_states(catalog.size())
    {}

    std::vector<ChoiceState> Resolve(const std::map<std::string, bool>& choices)
    {
        ApplyChoices(choices);
        SpreadLocks();
        const std::vector<bool> settled = SettleOn(kNobody);
        for (std::size_t i = 0; i < m_states.size(); ++i) {
            m_states[i].effective = settled[i];
            if (!m_states[i].locked)
                m_states[i].missing = MissingFor(i, settled[i] ? settled : SettleOn(i));
        }
        return std::move(m_states);
    }

private:
    void ApplyChoices(const std::map<std::string, bool>& choices)
    {
        std::map<std::string, bool> chosen;
        for (const auto& [name, on] : choices)
            chosen[ToLower(name)] = on;
        for (std::size_t i = 0; i < m_states.size(); ++i) {
            const CatalogEntry& entry = m_catalog[i];
            const auto choice = chosen.find(ToLower(entry.name));
            m_states[i].on = choice == chosen.end() ? entry.metadata.defaultOn : choice->second;
            m_states[i].locked = entry.lockOn && !entry.lockWaived;
        }
    }

    /// What a locked patch requires is locked too.
    void SpreadLocks()
    {
        for (bool changed = true; changed;) {
            changed = false;
            for (std::size_t i = 0; i < m_states.size(); ++i) {
                if (!m_states[i].locked)
                    continue;
                for (std::size_t required : m_requirements[i]) {
                    if (required == kNobody || m_states[required].locked)
                        continue;
                    m_states[required].locked = true;
                    m_states[required].lockedBy = m_catalog[i].name;
                    changed = true;
                }
            }
        }
    }

    /// Which entries stay on once each that lacks a requirement is off. `extra` counts as switched on.
    std::vector<bool> SettleOn(std::size_t extra) const
    {
        std::vector<bool> on(m_states.size());
        for (std::size_t i = 0; i < on.size(); ++i)
            on[i] = m_states[i].on || m_states[i].locked || i == extra;
        for (bool changed = true; changed;) {
            changed = false;
            for (std::size_t i = 0; i < on.size(); ++i) {
                const auto isOff = [&](std::size_t required) { return required == kNobody || !on[required]; };
                if (on[i] && !m_states[i].locked && std::ranges::any_of(m_requirements[i], isOff)) {
                    on[i] = false;
                    changed = true;
                }
            }
        }
        return on;
    }

    std::vector<std::string> MissingFor(std::size_t index, const std::vector<bool>& on) const
    {
        std::vector<std::string> missing;
        for (std::size_t i = 0; i < m_requirements[index].size(); ++i) {
            const std::size_t required = m_requirements[index][i];
            if (required == kNobody || !on[required])
                missing.push_back(m_catalog[index].metadata.required[i]);
        }
        return missing;
    }

    const std::vector<CatalogEntry>& m_catalog;
    std::vector<std::vector<std::size_t>> m_requirements;
    std::vector<ChoiceState> m_states;
};

std::string Digits(const Fnv1a& hash)
{
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016" PRIx64, hash.Value());
    return digits;
}

} // namespace

std::vector<ChoiceState> ResolveChoices(const std::vector<CatalogEntry>& catalog,
                                        const std::map<std::string, bool>& choices)
{
    return ChoiceResolver(catalog).Resolve(choices);
}

std::string ContentHash(std::string_view text)
{
    Fnv1a hash;
    hash.Add(text);
    return Digits(hash);
}

std::string RunHash(std::string_view text)
{
    Fnv1a hash;
    for (const Line& line : MeaningfulLines(text)) {
        std::string_view bytes = text.substr(line.begin, line.end - line.begin);
        if (bytes.ends_with('\n'))
            bytes.remove_suffix(1);
        if (bytes.ends_with('\r'))
            bytes.remove_suffix(1);
        hash.Add(bytes);
        hash.Add("\n");
    }
    return Digits(hash);
}

} // namespace WorldPatch
