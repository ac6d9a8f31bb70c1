#pragma once

#include <wx/eventfilter.h>

#include <memory>

/// Lets go of the mouse when the window that holds it is destroyed. No other window would get it any more.
std::unique_ptr<wxEventFilter> ReleaseHeldMouse();
