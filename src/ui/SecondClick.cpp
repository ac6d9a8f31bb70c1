#include "ui/SecondClick.h"

#include <gtk/gtk.h>

#include <cmath>

namespace {

struct Press
{
    const GtkWidget* window = nullptr;
    guint32 time = 0; ///< in milliseconds
    double x = 0, y = 0;
};

/// The last press on a button or a menu.
Press g_last;

bool IsStray(const Press& press)
{
    int time = 0, distance = 0;
    g_object_get(gtk_settings_get_default(), "gtk-double-click-time", &time, "gtk-double-click-distance", &distance,
                 nullptr);
    return press.window != g_last.window && press.time - g_last.time < static_cast<guint32>(time) &&
           std::abs(press.x - g_last.x) <= distance && std::abs(press.y - g_last.y) <= distance;
}

gboolean TakePress(GtkWidget* control, GdkEventButton* event)
{
    const Press press{gtk_widget_get_toplevel(control), event->time, event->x_root, event->y_root};
    if (GTK_IS_BUTTON(control) && IsStray(press)) {
        g_last.time = press.time; // A third one may follow.
        return true;
    }
    g_last = press;
    gboolean isDone = false;
    g_signal_chain_from_overridden_handler(control, event, &isDone);
    return isDone;
}

} // namespace

void IgnoreStraySecondClicks()
{
    for (const GType type : {GTK_TYPE_BUTTON, GTK_TYPE_MENU_SHELL}) {
        g_type_class_ref(type);
        g_signal_override_class_handler("button-press-event", type, G_CALLBACK(&TakePress));
    }
}
