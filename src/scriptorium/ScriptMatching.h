#pragma once

#include "caos/CAOSSyntax.h"
#include "scriptorium/ScriptLibrary.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A line of a script that a search found. Texts are UTF-8.
struct ScriptSearchResult
{
    ScriptKey script;
    int line = 0;              ///< of the script as its editor shows it, from 1
    std::string context;       ///< the line, without the white space around it
    std::string command = {};  ///< that names the classifier, in upper case; empty in a search for text
    bool isDefinition = false; ///< the command installs or removes a script of the classifier
};

/// Adds what a search finds in a script, in the order of its lines. Each search has one of its own, used by one thread
/// at a time.
using ScriptMatcher = std::function<void(const CachedScript& script, std::vector<ScriptSearchResult>& results)>;

/// Finds the lines that contain a text, each once. Ignoring case works for all letters that the games know.
ScriptMatcher MatchText(std::string_view text, bool isCaseSensitive);

/// Finds the commands whose arguments name a classifier in numbers. With wildcards a 0 stands for any number, in the
/// script as well as in the classifier.
ScriptMatcher MatchClassifier(int family, int genus, int species, bool withWildcards,
                              std::shared_ptr<const CAOSSyntax> syntax);
