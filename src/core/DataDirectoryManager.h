#pragma once

#include "core/GameVersion.h"

#include <wx/string.h>

#include <filesystem>
#include <functional>
#include <set>
#include <string>

/// The tables about the games: those that come with the program, and the user's own, which take precedence.
namespace DataDirectoryManager {

/// The file to use. It need not exist.
wxString FindDataFile(GameVersion game, const wxString& name);

/// Where the user's own file of this name lies, or may be put.
wxString OwnDataFile(GameVersion game, const wxString& name);

/// The folder that came with the program for a game folder such as "c3"; empty when there is none.
wxString FindBundledDataDirectory(const wxString& gameFolder);

/// Keeps a copy of the source as the user's own file. Removes the user's own file when there is no source.
void PersistOverride(GameVersion game, const wxString& name, const wxString& source);

/// Removes what `RemoveStaleFiles` finds in the user's data folder. Works once in a process.
void CleanupShippedFiles(const wxString& userDataDirectory);

/// Removes the user's files that are no different from what came with the program, now or earlier, so that newer ones
/// are seen; then the folders that are empty. `root` holds the game folders, and `shippedFolder` tells where the
/// program has its own.
void RemoveStaleFiles(const std::filesystem::path& root,
                      const std::function<wxString(const wxString& gameFolder)>& shippedFolder,
                      const std::set<std::string, std::less<>>& earlierDigests);

} // namespace DataDirectoryManager

/// The file's SHA-256 digest in lower-case hexadecimal; empty when it can't be read.
std::string HashFile(const wxString& path);
