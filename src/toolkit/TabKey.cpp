#include "toolkit/TabKey.h"

#include <gtk/gtk.h>
#include <wx/window.h>

namespace {

gboolean GoRoundInPane(GtkWidget* area, GtkDirectionType direction, void*)
{
    auto* window = GTK_WINDOW(gtk_widget_get_toplevel(area));
    GtkWidget* focus = gtk_window_get_focus(window);
    GtkWidget* pane = gtk_container_get_focus_child(GTK_CONTAINER(area));
    if (!focus || !pane || !(focus == pane || gtk_widget_is_ancestor(focus, pane)))
        return false;
    const bool isTabKey = direction == GTK_DIR_TAB_FORWARD || direction == GTK_DIR_TAB_BACKWARD;
    const bool couldReturn = gtk_widget_get_can_focus(focus); // Not what holds the keyboard for a disabled control.
    if (gtk_widget_child_focus(pane, direction) || !isTabKey || !couldReturn)
        return true;
    for (GtkWidget* part = focus; part != pane;) { // The Tab key starts over.
        part = gtk_widget_get_parent(part);
        gtk_container_set_focus_child(GTK_CONTAINER(part), nullptr);
    }
    gtk_window_set_focus(window, nullptr);
    if (!gtk_widget_child_focus(pane, direction))
        gtk_widget_grab_focus(focus);
    return true;
}

gboolean StayInPage(GtkNotebook* tabs, GtkDirectionType direction, void*)
{
    GtkWidget* page = gtk_notebook_get_nth_page(tabs, gtk_notebook_get_current_page(tabs));
    const bool hasNext = page && gtk_widget_child_focus(page, direction);
    if (!hasNext) // The tabs would lose the keyboard. The window starts over instead.
        g_signal_stop_emission_by_name(tabs, "focus");
    return hasNext;
}

} // namespace

void KeepTabKeyInPanes(wxWindow& window)
{
    g_signal_connect(window.m_wxwindow, "focus", G_CALLBACK(&GoRoundInPane), nullptr);
}

void KeepTabKeyInPage(wxWindow& tabs)
{
    g_signal_connect(tabs.GetHandle(), "focus", G_CALLBACK(&StayInPage), nullptr);
}
