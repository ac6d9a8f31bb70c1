#include "toolkit/AccessibleName.h"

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

/// What takes the keyboard in a control that is made of several parts, such as a list; for others the same.
AtkObject* FindKeyboardPart(const wxWindow& control)
{
    GtkWidget* widget = control.GetHandle();
    if (GTK_IS_COMBO_BOX(widget) && gtk_combo_box_get_has_entry(GTK_COMBO_BOX(widget)))
        return gtk_widget_get_accessible(gtk_bin_get_child(GTK_BIN(widget)));
    for (wxWindow* part : control.GetChildren()) {
        if (part->GetMainWindowOfCompositeControl() == &control && part->AcceptsFocusFromKeyboard())
            return FindAccessible(*part);
    }
    return FindAccessible(control);
}

} // namespace

void SetAccessibleName(wxWindow& control, const wxString& name)
{
    atk_object_set_name(FindAccessible(control), name.utf8_str());
    atk_object_set_name(FindKeyboardPart(control), name.utf8_str());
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
    atk_object_set_description(FindKeyboardPart(control), description.utf8_str());
}
