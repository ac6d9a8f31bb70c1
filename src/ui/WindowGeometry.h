#pragma once

class wxTopLevelWindow;

namespace WindowGeometry {

/// Brings a window back into view when its title bar lies where no display is, for example after one was unplugged.
void EnsureOnScreen(wxTopLevelWindow& window);

/// Tells the window's contents its size before it is shown for the first time. Without this they are laid out for a
/// tiny window first, for which a tool bar is too wide.
void SettleBeforeFirstShow(wxTopLevelWindow& window);

} // namespace WindowGeometry
