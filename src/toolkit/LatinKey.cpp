#include "toolkit/LatinKey.h"

#include "toolkit/CurrentEvent.h"

#include <wx/event.h>

#include <algorithm>
#include <span>

bool ReadLatinKey(wxKeyEvent& key)
{
    if (!key.HasModifiers() || key.GetEventType() == wxEVT_CHAR)
        return false;
    const auto pressed = GetCurrentEvent();
    if (!pressed || pressed->type != GDK_KEY_PRESS)
        return false;
    GdkKeymap* keyboard = gdk_keymap_get_for_display(gdk_display_get_default());
    GdkKeymapKey* places = nullptr;
    int count = 0;
    if (!gdk_keymap_get_entries_for_keyval(keyboard, GDK_KEY_a, &places, &count))
        return false;
    const std::unique_ptr<GdkKeymapKey, void (*)(gpointer)> owner(places, g_free);
    const std::span latin(places, static_cast<std::size_t>(count));

    const int used = pressed->key.group;
    const bool isLatin = std::ranges::count(latin, used, &GdkKeymapKey::group) > 0;
    const int layout = isLatin ? used : std::ranges::min(latin, {}, &GdkKeymapKey::group).group;
    if (layout == 0 && used == 0) // where wxWidgets has looked
        return false;
    guint sign = 0;
    gdk_keymap_translate_keyboard_state(keyboard, pressed->key.hardware_keycode, {}, layout, &sign, nullptr, nullptr,
                                        nullptr);
    const int code = wxToupper(static_cast<int>(sign));
    if (code <= ' ' || code > '~' || code == key.GetKeyCode())
        return false;
    key.m_keyCode = code;
    key.m_uniChar = static_cast<wxChar>(code);
    return true;
}
