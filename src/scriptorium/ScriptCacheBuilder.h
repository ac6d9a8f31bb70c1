#pragma once

#include "caos/ScriptFormatter.h"
#include "caos/ScriptKey.h"
#include "connection/GameConnection.h"
#include "scriptorium/ScriptoriumPanel.h"

#include <wx/string.h>

#include <functional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

/// Kinds of agents: family, genus and species of each.
using Classifiers = std::set<std::tuple<int, int, int>>;

/// Gets all scripts of a game at once, for searching them and for writing them to files.
///
/// Functions that ask the game wait for its answers: they run on worker threads, each with a connection of its own. To
/// stop one, stop its connection; it then fails as if the game no longer answered.
namespace ScriptCacheBuilder {

/// Lists all scripts in order. When there are none, or the game can't be asked, the list is empty and `error` says why.
std::vector<ScriptKey> EnumerateScriptorium(GameConnection& game, wxString& error);
/// The same for the kinds of agents that have scripts, which takes fewer requests.
Classifiers EnumerateClassifiers(GameConnection& game, wxString& error);

/// Takes the sources of some scripts, as game text. `first` says which of the wanted scripts the first of them belongs
/// to. A source is empty when the game has no such script any more.
using SourceReceiver = std::function<void(std::size_t first, const std::vector<std::string>& sources)>;

/// Fetches the sources of scripts and hands them over in groups. False, and nothing follows, once the game gives no
/// answer.
bool FetchScripts(GameConnection& game, std::span<const ScriptKey> scripts, const SourceReceiver& receive);

/// The scripts of a dump or a bootstrap folder as their editors show them.
std::vector<CachedScript> BuildOfflineCache(ScriptSourceKind source, const ScriptLibrary& library,
                                            const CAOSSyntax& syntax, GameVersion game, const LayoutOptions& layout);

} // namespace ScriptCacheBuilder
