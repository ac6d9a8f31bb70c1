#include "toolkit/Submenus.h"

#include <gtk/gtk.h>

void OpenSubmenusAtFirstClick()
{
    // wxWidgets marks new submenus as shown, and GTK takes a click on their item for one that closes them.
    const auto select = [](GtkMenuItem* item) {
        GtkWidget* submenu = gtk_menu_item_get_submenu(item);
        if (submenu && !gtk_widget_get_mapped(submenu))
            gtk_widget_hide(submenu);
        g_signal_chain_from_overridden_handler(item);
    };
    g_type_class_ref(GTK_TYPE_MENU_ITEM); // GTK knows no signals of a class that nobody has used yet.
    g_signal_override_class_handler("select", GTK_TYPE_MENU_ITEM, G_CALLBACK(+select));
}
