#pragma once

#include <gtk/gtk.h>

#include <memory>

/// What the user has just done that the program answers now; null when it does something by itself.
inline std::unique_ptr<GdkEvent, void (*)(GdkEvent*)> GetCurrentEvent()
{
    return {gtk_get_current_event(), gdk_event_free};
}
