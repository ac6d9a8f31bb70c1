// How a patch gets on with the other files of its folder.

#include "core/GameText.h"
#include "core/TextUtil.h"
#include "patches/core/PatchFolder.h"
#include "patches/core/PatchLines.h"

#include <algorithm>
#include <map>
#include <set>

using PatchStatus::GameScripts;
using WorldPatch::PatchFile;

namespace PatchFolder {

namespace {

/// What another file of the folder does to the game's scripts.
struct Changes
{
    std::set<std::string> classifiers;            ///< of all scripts that it changes
    std::map<std::string, std::string> installed; ///< by a CAOS source: the last text of each script
    std::vector<WorldPatch::ScriptOp> ops;        ///< of a patch
};

Changes ReadSource(std::string_view text)
{
    Changes changes;
    for (const std::string& piece : WorldPatch::ParseCos(text)) {
        const std::string word = WorldPatch::FirstWord(piece);
        std::string classifier;
        if ((word != "scrp" && word != "scrx") || !WorldPatch::ParseClassifier(piece, classifier))
            continue;
        const std::size_t comma = piece.find(',');
        if (word == "scrp" && comma != std::string::npos)
            changes.installed[classifier] = piece.substr(comma + 1);
        changes.classifiers.insert(std::move(classifier));
    }
    return changes;
}

Changes ReadChanges(const FolderFile& file)
{
    if (IsCosName(file.name))
        return ReadSource(file.text);
    Changes changes;
    changes.ops = WorldPatch::ParsePatch(file.text).ops;
    for (const WorldPatch::ScriptOp& op : changes.ops)
        changes.classifiers.insert(op.classifier);
    return changes;
}

/// Whether the game's script already is what the file makes of it.
bool IsInGame(const Changes& changes, const std::string& classifier, const std::string& script)
{
    const auto installed = changes.installed.find(classifier);
    return (installed != changes.installed.end() && installed->second == script) ||
           std::ranges::any_of(changes.ops, [&](const WorldPatch::ScriptOp& op) {
               return op.classifier == classifier && Evaluate(op, true, script).state == WorldPatch::OpState::Applied;
           });
}

} // namespace

std::string NextNumber(std::span<const FolderFile> files)
{
    std::uint64_t highest = 0;
    std::size_t width = 2;
    for (const FolderFile& file : files) {
        const std::string_view digits = LeadingNumber(file.name);
        std::uint64_t number = 0;
        if (digits.size() > 18 || !ReadWhole(digits, number))
            continue;
        highest = std::max(highest, number);
        width = std::max(width, digits.size());
    }
    const std::string number = std::to_string(highest + 1);
    return std::string(width - std::min(width, number.size()), '0') + number;
}

std::vector<wxString> FindClashes(std::string_view name, const PatchFile& patch, const GameScripts& scripts,
                                  std::span<const FolderFile> files)
{
    std::set<std::string> own;
    for (const WorldPatch::ScriptOp& op : patch.ops)
        own.insert(op.classifier);
    const std::string number = NumberValue(name);

    std::vector<wxString> clashes;
    for (const FolderFile& file : files) {
        if (EqualsNoCase(file.name, name))
            continue;
        const wxString other = wxString::FromUTF8(file.name);
        if (!number.empty() && NumberValue(file.name) == number)
            clashes.push_back(other + " already starts with " + std::string(LeadingNumber(name)) + ".");
        if (RunsBefore(file.name, name))
            continue;

        const Changes changes = ReadChanges(file);
        std::vector<std::string> shared;
        std::ranges::set_intersection(changes.classifiers, own, std::back_inserter(shared));
        for (const std::string& classifier : shared)
            clashes.push_back(other + " runs after this patch and also changes script " + classifier +
                              ". The launcher checks it against the script produced by this patch.");
        for (const std::string& classifier : shared) {
            const auto script = scripts.find(classifier);
            if (script != scripts.end() && !script->second.empty() && IsInGame(changes, classifier, script->second))
                clashes.push_back("The game's script " + classifier + " already has the change from " + other +
                                  ", so this file starts from that version. Name it so it comes after " + other + ".");
        }
    }
    return clashes;
}

} // namespace PatchFolder
