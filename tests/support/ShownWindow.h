#pragma once

#include "ui/WindowGeometry.h"

#include <wx/toplevel.h>

/// Shows a window in its whole size at once. By itself it would stay tiny until the window manager has answered, which
/// may take a while on a busy machine.
inline void ShowWindow(wxTopLevelWindow& window)
{
    WindowGeometry::SettleBeforeFirstShow(window);
    window.Show();
}
