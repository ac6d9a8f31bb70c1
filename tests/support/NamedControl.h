#pragma once

#include <gtk/gtk.h>
#include <wx/window.h>

#include <stdexcept>
#include <string>

/// The control in a window that screen readers call by this name; null when none is shown.
template<typename Control>
Control* FindNamed(wxWindow& window, const std::string& name)
{
    GtkWidget* widget = window.GetHandle();
    if (GTK_IS_SCROLLED_WINDOW(widget))
        widget = gtk_bin_get_child(GTK_BIN(widget));
    const char* known = atk_object_get_name(gtk_widget_get_accessible(widget));
    auto* control = dynamic_cast<Control*>(&window);
    if (control && known && name == known && window.IsShownOnScreen())
        return control;
    for (wxWindow* child : window.GetChildren())
        if (Control* found = FindNamed<Control>(*child, name))
            return found;
    return nullptr;
}

/// The same, where it has to be there.
template<typename Control>
Control& GetNamed(wxWindow& window, const std::string& name)
{
    Control* control = FindNamed<Control>(window, name);
    if (!control)
        throw std::runtime_error("No such control: " + name);
    return *control;
}
