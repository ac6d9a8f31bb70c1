#include "ui/AccessibleName.h"

#include <gtk/gtk.h>
#include <wx/window.h>

namespace {

AtkObject* FindAccessible(const wxWindow& control)
{
    GtkWidget* widget = control.GetHandle();
    if (GTK_IS_SCROLLED_WINDOW(widget)) // What takes the keyboard stands inside.
        widget = gtk_bin_get_child(GTK_BIN(widget));
    return gtk_widget_get_accessible(widget);
}

} // namespace

void SetAccessibleName(wxWindow& control, const wxString& name)
{
    atk_object_set_name(FindAccessible(control), name.utf8_str());
}

void SetAccessibleDescription(wxWindow& control, const wxString& description)
{
    atk_object_set_description(FindAccessible(control), description.utf8_str());
}
