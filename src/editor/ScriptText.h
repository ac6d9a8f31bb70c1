#pragma once

#include "caos/ScriptKey.h"
#include "core/GameVersion.h"

#include <wx/string.h>

#include <memory>
#include <optional>
#include <string>
#include <string_view>

class CAOSSyntax;
class IAppFrame;

/// The commands of a game, by which its scripts are laid out: the window's, or what the program itself knows of them
/// while the window is for another game.
std::shared_ptr<const CAOSSyntax> GetCommands(IAppFrame& frame, GameVersion game);

/// \name How scripts are named and laid out, wherever they are shown
/// @{

/// Such as "2 15 1000 9 (Ball) [Timer]".
wxString ScriptTitle(IAppFrame& frame, const ScriptKey& key);

/// A script of the running game, or of a dump of one, as its editor shows it. Without a key it has no header. Game text
/// stays game text, and UTF-8 stays UTF-8.
std::string LayOutScript(IAppFrame& frame, const std::optional<ScriptKey>& key, std::string_view body);
/// @}
