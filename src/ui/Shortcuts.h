#pragma once

#include <wx/accel.h>

#include <map>
#include <optional>
#include <span>
#include <vector>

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

/// The user's choices that differ from the defaults: accelerator texts by key, empty for no shortcut.
using Overrides = std::map<wxString, wxString>;

std::span<const ShortcutDef> Definitions();
/// Additional keys of commands, unless the user has given them to another one.
std::vector<wxAcceleratorEntry> ExtraKeys();
const ShortcutDef* Find(int commandId);

/// Puts the user's choices into effect.
void SetOverrides(const Overrides& overrides);

/// The keys of a command as text, such as "Ctrl+S"; empty for none.
wxString Accelerator(int commandId);
/// The same with choices that may not be in force yet.
wxString Accelerator(const ShortcutDef& definition, const Overrides& overrides);

/// Notes the user's choice for a command. None remains when it is the default.
void Choose(const ShortcutDef& definition, const wxString& accelerator, Overrides& overrides);

/// The labels of all other commands that have these keys, however they are written.
std::vector<wxString> FindConflicts(const ShortcutDef& definition, const wxString& accelerator,
                                    const Overrides& overrides);

/// The keys that such a text stands for, made to trigger the command. Nothing when there are none or the text is wrong.
std::optional<wxAcceleratorEntry> Parse(const wxString& accelerator, int commandId);

/// The text for a pressed key with the modifiers of `wxKeyEvent::GetModifiers`. Empty for a key that can't be a
/// shortcut, such as a letter alone.
wxString FromKey(int keyCode, int modifiers);

/// The label as a menu item needs it, with the command's keys.
wxString Label(int commandId, const wxString& label);

} // namespace Shortcuts
