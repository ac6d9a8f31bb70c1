#pragma once

#include <wx/string.h>

#include <filesystem>
#include <functional>
#include <string>

/// The desktop's rules about where a user's files lie, and moves between such places. Errors are passed over: what
/// can't be moved stays where it is.
namespace Xdg {

/// The folder that an environment variable such as XDG_CONFIG_HOME names, or else the fallback below the user's home.
/// Empty when there is neither.
std::filesystem::path BaseDirectory(const char* variable, const std::filesystem::path& fallback);

/// Moves a file or a whole folder. Nothing happens when the destination exists.
void MovePath(const std::filesystem::path& source, const std::filesystem::path& destination);

/// Moves each entry of a folder to where the function says (empty: it stays), and removes the folder once it is empty.
/// What exists is never replaced.
void MoveEntries(const std::filesystem::path& directory,
                 const std::function<std::filesystem::path(const std::string& name)>& destinationFor);

} // namespace Xdg

/// The user's own folders of this program, without a separator at the end. Each is created when it is asked for.
namespace UserDirs {

wxString Config();
wxString Data();
wxString State();

/// For sockets and locks; only this user may enter it.
wxString Runtime();

/// Moves what earlier versions left elsewhere into these folders. Safe to repeat.
void MigrateLegacyLocations();

} // namespace UserDirs
