#pragma once

#include "caos/CAOSSyntax.h"
#include "patches/core/WorldPatch.h"

#include <string>
#include <string_view>
#include <vector>

/// Makes patches out of changed scripts. Scripts are in the games' form: commas between the commands, "endm" last.
namespace PatchGenerator {

struct Generated
{
    WorldPatch::ScriptOp op; ///< an `Edit`
    std::string normalized;  ///< the edited script, with the game's spelling of all that wasn't changed
    std::string reason;      ///< why there is no usable operation; empty when there is
    bool unchanged = false;  ///< the scripts differ in blanks at most
};

/// Derives the operation that turns the game's script into the edited one, out of pieces that are each found just once.
/// What stands between two commands is no change; the table tells them apart where that is no comma.
Generated MakeEdit(std::string_view classifier, std::string_view gameScript, std::string_view editedScript,
                   const CAOSSyntax& syntax);

/// Proves an operation: that it does what it should, can be undone, and survives being written and read. Returns what
/// is wrong with it. An empty script doesn't exist in the game.
std::string Verify(const WorldPatch::ScriptOp& op, std::string_view gameScript, std::string_view editedScript);

/// Whether two operations do the same to the same script.
bool SameOp(const WorldPatch::ScriptOp& a, const WorldPatch::ScriptOp& b);

/// The operation as patch text, the script of an `Add` laid out in lines. Each line ends with a line feed.
std::string FormatOp(const WorldPatch::ScriptOp& op);

/// The commands of a script, byte for byte. Commas in square brackets don't end one.
std::vector<std::string> SplitCommands(std::string_view caos);

} // namespace PatchGenerator
