#include "ui/Appearance.h"

#include "core/Installation.h"
#include "core/ThemeColors.h"
#include "ui/ToolkitColour.h"

#include <gtk/gtk.h>
#include <wx/settings.h>

#include <filesystem>

namespace {

SystemAppearance ReadSystemAppearance()
{
    return {wxSystemSettings::GetAppearance().IsDark(),
            FromToolkitColour(wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOW)),
            FromToolkitColour(wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOWTEXT))};
}

/// A desktop's theme may itself be a dark one, such as "Adwaita-dark". Its light sister then lacks the ending.
void LeaveDarkTheme(GtkSettings* settings)
{
    gchar* name = nullptr;
    g_object_get(settings, "gtk-theme-name", &name, nullptr);
    wxString theme = wxString::FromUTF8(name ? name : "");
    g_free(name);
    if (theme.Lower().EndsWith("-dark"))
        g_object_set(settings, "gtk-theme-name", theme.RemoveLast(5).utf8_str().data(), nullptr);
}

} // namespace

namespace Appearance {

void Apply(AppTheme theme)
{
    GtkSettings* settings = gtk_settings_get_default();
    if (settings) {
        // First back to the desktop's own choice, whatever was set before.
        gtk_settings_reset_property(settings, "gtk-theme-name");
        gtk_settings_reset_property(settings, "gtk-application-prefer-dark-theme");
        if (theme != AppTheme::System)
            g_object_set(settings, "gtk-application-prefer-dark-theme", theme == AppTheme::Dark, nullptr);
        if (theme == AppTheme::Light)
            LeaveDarkTheme(settings);
        g_object_notify(G_OBJECT(settings), "gtk-theme-name"); // The toolkit watches only this one.
    }
    ThemeColors::SetSystemAppearance(ReadSystemAppearance);
}

void UseProgramIcons()
{
    const std::filesystem::path icons = Installation::Prefix() / "share/icons/hicolor";
    GList* list = nullptr;
    std::error_code error;
    for (std::filesystem::directory_iterator size(icons, error), end; !error && size != end; size.increment(error)) {
        GdkPixbuf* icon = gdk_pixbuf_new_from_file((size->path() / "apps/Velk.png").c_str(), nullptr);
        if (icon)
            list = g_list_append(list, icon);
    }
    if (list)
        gtk_window_set_default_icon_list(list);
    g_list_free_full(list, g_object_unref);
}

} // namespace Appearance
