#pragma once

#include "caos/ScriptKey.h"

#include <wx/string.h>

#include <optional>
#include <string>
#include <string_view>

class IAppFrame;

/// \name How scripts are called and laid out, wherever they are shown. Texts are UTF-8.
/// @{

/// Such as "2 15 1000 9 (Ball) [Timer]".
wxString ScriptTitle(IAppFrame& frame, const ScriptKey& key);

/// A script of the running game, or of a dump of one, as its editor shows it. Without a key it has no header.
std::string LayOutScript(IAppFrame& frame, const std::optional<ScriptKey>& key, std::string_view body);
/// @}
