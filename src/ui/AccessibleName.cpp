#include "ui/AccessibleName.h"

#include <gtk/gtk.h>
#include <wx/stattext.h>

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

bool HasAccessibleName(const wxWindow& control)
{
    const char* name = atk_object_get_name(FindAccessible(control));
    return name && *name;
}

void NameFieldsAfterLabels(wxWindow& window)
{
    wxString label;
    for (wxWindow* child : window.GetChildren()) {
        if (const auto* text = dynamic_cast<const wxStaticText*>(child))
            label = text->GetLabelText();
        if (!label.empty() && child->AcceptsFocus() && !HasAccessibleName(*child))
            SetAccessibleName(*child, label);
        if (!child->IsTopLevel())
            NameFieldsAfterLabels(*child);
    }
}

void SetAccessibleDescription(wxWindow& control, const wxString& description)
{
    atk_object_set_description(FindAccessible(control), description.utf8_str());
}
