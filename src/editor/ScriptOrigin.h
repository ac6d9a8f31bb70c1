#pragma once

#include "caos/ScriptKey.h"
#include "core/GameVersion.h"
#include "ui/IAppFrame.h"

#include <wx/string.h>

#include <optional>
#include <string>

class ScriptOwner;

/// A script's bytes as the game had them when it was fetched.
struct FetchedScript
{
    std::string bytes;
    GameVersion game = GameVersion::Unknown;
};

/// Where an editor's text came from, and so where saving puts it. At most one of the places is set, but for a script
/// of the game, whose key stays when it is saved as a file.
struct ScriptOrigin
{
    wxString filePath;
    wxString bootstrapPath;
    wxString containerPath;       ///< an object or agent file that holds the script
    wxString containerScriptName; ///< which of its scripts
    wxString scriptoriumFile;
    ScriptOwner* owner = nullptr; ///< an open document that holds the script
    std::optional<ScriptKey> key; ///< the game's script that the text belongs to
    std::optional<FetchedScript> fetched;

    ScriptSourceKind Kind() const;

    /// Whether, and from where, the text can be read again.
    bool CanReload() const;
    wxString ReloadDescription() const;

    wxString StatusLabel() const;

    /// Names another script of the game, or none. What was fetched for the old one is forgotten.
    void SetKey(const std::optional<ScriptKey>& newKey);

    /// Makes it the text of a file and of nothing else. The key stays.
    void BecomeFile(const wxString& path);
};
