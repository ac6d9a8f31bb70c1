#pragma once

#include <wx/string.h>

#include <map>
#include <span>

/// A command that can have a keyboard shortcut.
struct ShortcutDef
{
    int commandId;
    const char* key;  ///< its name in the settings file
    const char* menu; ///< the menu it belongs to
    const char* label;
    const char* defaultAccelerator; ///< empty for none
};

/// Which keys belong to which commands: the defaults, and what the user chose instead.
namespace Shortcuts {

std::span<const ShortcutDef> Definitions();
const ShortcutDef* Find(int commandId);

/// Replaces the user's choices: accelerator texts by key, empty for no shortcut.
void SetOverrides(const std::map<wxString, wxString>& overrides);

/// The keys of a command as text, such as "Ctrl+S"; empty for none.
wxString Accelerator(int commandId);

/// The label as a menu item needs it, with the command's keys.
wxString Label(int commandId, const wxString& label);

} // namespace Shortcuts
