#pragma once

#include "core/Preferences.h"

/// How the whole program looks on the desktop.
namespace Appearance {

/// Makes the controls light, dark, or as the desktop has them, and tells `ThemeColors` about it. All windows receive
/// wxWidgets' event for changed colours.
void Apply(AppTheme theme);

/// Gives every window the program's icon, in the sizes that windows show.
void UseProgramIcons();

} // namespace Appearance
