#include "toolkit/Clipboard.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include <memory>
#include <string>

namespace {

/// Takes over what a program has copied when that asks for it, as desktops do.
class StandInClipboardManager
{
public:
    StandInClipboardManager()
    {
        g_signal_connect(m_window, "selection-request-event", G_CALLBACK(&OnRequest), this);
        gtk_selection_owner_set(m_window, gdk_atom_intern("CLIPBOARD_MANAGER", false), GDK_CURRENT_TIME);
    }
    ~StandInClipboardManager() { gtk_widget_destroy(m_window); }

    std::string saved;

private:
    static gboolean OnRequest(GtkWidget*, GdkEvent*, StandInClipboardManager* manager)
    {
        const std::unique_ptr<char, decltype(&g_free)> text(
            gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD)), g_free);
        manager->saved = text ? text.get() : "";
        return false; // The toolkit answers.
    }

    GtkWidget* m_window = gtk_invisible_new();
};

TEST(ClipboardTest, WhatWasCopiedOutlivesTheProgram)
{
    const StandInClipboardManager manager;
    CopyToClipboard("targ norn");
    KeepClipboardAfterEnd();
    EXPECT_EQ(manager.saved, "targ norn");
}

} // namespace
