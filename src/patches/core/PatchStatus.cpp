#include "patches/core/PatchStatus.h"

#include "patches/core/PatchLines.h"

namespace PatchStatus {

bool ParseClassifier(std::string_view key, int& family, int& genus, int& species, int& event)
{
    const std::optional<ScriptKey> read = WorldPatch::TakeClassifier(key);
    if (!read || !WorldPatch::TakeWord(key).empty())
        return false;
    family = read->family;
    genus = read->genus;
    species = read->species;
    event = read->event;
    return true;
}

WorldPatch::ScriptRunner ReaderOf(const GameScripts& scripts)
{
    return [&scripts](const std::string& request, std::string& reply) {
        if (!request.starts_with(WorldPatch::kReadScriptRequest))
            return false;
        const auto found = scripts.find(request.substr(WorldPatch::kReadScriptRequest.size()));
        if (found == scripts.end())
            return false;
        reply = found->second;
        return true;
    };
}

} // namespace PatchStatus
