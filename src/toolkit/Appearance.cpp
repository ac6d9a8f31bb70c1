#include "toolkit/Appearance.h"

#include "core/Installation.h"
#include "core/ThemeColors.h"
#include "toolkit/ToolkitColour.h"

#include <gtk/gtk.h>
#include <wx/settings.h>

#include <filesystem>

namespace {

constexpr int kLargestWindowIcon = 128; ///< Larger ones are for menus and take long to read.

SystemAppearance ReadSystemAppearance()
{
    return {wxSystemSettings::GetAppearance().IsDark(),
            FromToolkitColour(wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOW)),
            FromToolkitColour(wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOWTEXT))};
}

struct ControlStyle
{
    wxString themeName;
    bool prefersDark = false;
};

ControlStyle ReadStyle(GtkSettings* settings)
{
    gchar* name = nullptr;
    gboolean prefersDark = FALSE;
    g_object_get(settings, "gtk-theme-name", &name, "gtk-application-prefer-dark-theme", &prefersDark, nullptr);
    const ControlStyle style{wxString::FromUTF8(name ? name : ""), prefersDark != FALSE};
    g_free(name);
    return style;
}

/// The style for a theme, made from that of the desktop.
ControlStyle StyleFor(AppTheme theme, ControlStyle desktop)
{
    // The desktop's theme may itself be a dark one, such as "Adwaita-dark". Its light sister lacks the ending.
    if (theme == AppTheme::Light && desktop.themeName.Lower().EndsWith("-dark"))
        desktop.themeName.RemoveLast(5);
    if (theme != AppTheme::System)
        desktop.prefersDark = theme == AppTheme::Dark;
    return desktop;
}

} // namespace

namespace Appearance {

void Apply(AppTheme theme)
{
    GtkSettings* settings = gtk_settings_get_default();
    if (settings) {
        static const ControlStyle desktop = ReadStyle(settings);
        const ControlStyle current = ReadStyle(settings);
        const ControlStyle wanted = StyleFor(theme, desktop);
        // What is set here no longer follows the desktop, so only what must differ is set. Each change makes GTK read
        // its theme anew, which takes a good part of the program's start.
        if (wanted.prefersDark != current.prefersDark)
            g_object_set(settings, "gtk-application-prefer-dark-theme", wanted.prefersDark, nullptr);
        if (wanted.themeName != current.themeName)
            g_object_set(settings, "gtk-theme-name", wanted.themeName.utf8_str().data(), nullptr);
        else if (wanted.prefersDark != current.prefersDark)
            g_object_notify(G_OBJECT(settings), "gtk-theme-name"); // wxWidgets watches only this one.
    }
    ThemeColors::SetSystemAppearance(ReadSystemAppearance);
}

void UseProgramIcons()
{
    const std::filesystem::path icons = Installation::Prefix() / "share/icons/hicolor";
    GList* list = nullptr;
    std::error_code error;
    for (std::filesystem::directory_iterator size(icons, error), end; !error && size != end; size.increment(error)) {
        const std::filesystem::path file = size->path() / "apps/Velk.png";
        int width = 0;
        if (!gdk_pixbuf_get_file_info(file.c_str(), &width, nullptr) || width > kLargestWindowIcon)
            continue;
        if (GdkPixbuf* icon = gdk_pixbuf_new_from_file(file.c_str(), nullptr))
            list = g_list_append(list, icon);
    }
    if (list)
        gtk_window_set_default_icon_list(list);
    g_list_free_full(list, g_object_unref);
}

} // namespace Appearance
