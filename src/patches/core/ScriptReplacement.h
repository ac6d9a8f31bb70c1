#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Changing the event scripts of a running Creatures 1 or 2. These games keep a script until it is removed, so for a
/// moment there is none: whoever replaces one sees to it that the old one comes back when that fails.
namespace WorldPatch {

/// Sends CAOS to a game, or to whatever stands in for one. False when there was no answer.
using ScriptRunner = std::function<bool(const std::string& request, std::string& reply)>;

/// What `ScriptRunner` is asked for a script: this, followed by its classifier.
inline constexpr std::string_view kReadScriptRequest = "dde: scrp ";

/// Reads the script with that classifier; empty when there is none. False when the game didn't answer.
bool ReadScript(const std::string& classifier, const ScriptRunner& runner, std::string& text);
bool InstallScript(const std::string& classifier, const std::string& text, const ScriptRunner& runner);

/// Whether a new script is in the game, as far as whoever sent it knows.
enum class Installed
{
    No,
    Unknown, ///< the game didn't answer
    Yes,
};

enum class Replacement
{
    Done,
    NotBegun,    ///< the old script couldn't be removed, so it's still there
    OldRestored, ///< the old script is back
    OldLost,     ///< the game has neither script
};

/// Removes the old script and calls `install` for the new one. Puts the old one back unless the new one is then in the
/// game.
Replacement ReplaceScript(const std::string& classifier, const std::string& old,
                          const std::function<Installed()>& install, const ScriptRunner& runner);

} // namespace WorldPatch
