#pragma once

#include <wx/accel.h>

#include <map>
#include <optional>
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

/// The keys that such a text stands for, made to trigger the command. Nothing when there are none or the text is wrong.
std::optional<wxAcceleratorEntry> Parse(const wxString& accelerator, int commandId);

/// The text for a pressed key with the modifiers of `wxKeyEvent::GetModifiers`. Empty for a key that can't be a
/// shortcut, such as a letter alone.
wxString FromKey(int keyCode, int modifiers);

/// The label as a menu item needs it, with the command's keys.
wxString Label(int commandId, const wxString& label);

} // namespace Shortcuts
