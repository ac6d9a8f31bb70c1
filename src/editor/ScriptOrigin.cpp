#include "editor/ScriptOrigin.h"

#include "editor/ScriptOwner.h"

ScriptSourceKind ScriptOrigin::Kind() const
{
    if (owner || !containerPath.empty() || !filePath.empty())
        return ScriptSourceKind::OtherSource;
    if (!bootstrapPath.empty())
        return ScriptSourceKind::BootstrapFolder;
    if (!scriptoriumFile.empty())
        return ScriptSourceKind::ScriptoriumFile;
    return key ? ScriptSourceKind::Game : ScriptSourceKind::OtherSource;
}

bool ScriptOrigin::CanReload() const
{
    return !ReloadDescription().empty();
}

wxString ScriptOrigin::ReloadDescription() const
{
    return owner ? wxString() : StatusLabel();
}

wxString ScriptOrigin::StatusLabel() const
{
    for (const wxString& place : {filePath, owner ? owner->GetOwnerPath() : wxString(), bootstrapPath, containerPath}) {
        if (!place.empty())
            return place;
    }
    return key ? "scriptorium" : "";
}

void ScriptOrigin::SetKey(const std::optional<ScriptKey>& newKey)
{
    if (key == newKey)
        return;
    key = newKey;
    fetched.reset();
}

void ScriptOrigin::BecomeFile(const wxString& path)
{
    const std::optional<ScriptKey> sameKey = key;
    std::optional<FetchedScript> sameFetched = std::move(fetched);
    *this = ScriptOrigin();
    filePath = path;
    key = sameKey;
    fetched = std::move(sameFetched);
}
