#include "ui/AccessibleName.h"

#include <gtk/gtk.h>
#include <wx/window.h>

void SetAccessibleName(wxWindow& control, const wxString& name)
{
    GtkWidget* widget = control.GetHandle();
    if (GTK_IS_SCROLLED_WINDOW(widget)) // What takes the keyboard stands inside.
        widget = gtk_bin_get_child(GTK_BIN(widget));
    atk_object_set_name(gtk_widget_get_accessible(widget), name.utf8_str());
}
