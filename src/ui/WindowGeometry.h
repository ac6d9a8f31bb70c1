#pragma once

class wxTopLevelWindow;

namespace WindowGeometry {

/// Brings a window back into view when its title bar lies where no display is, for example after one was unplugged.
void EnsureOnScreen(wxTopLevelWindow& window);

} // namespace WindowGeometry
