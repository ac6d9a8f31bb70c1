#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/uiaction.h>

TEST(Submenus, OpenAtTheFirstClick)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Test");
    auto* file = new wxMenu;
    auto* recent = new wxMenu;
    recent->Append(wxID_ANY, "bell.cos");
    file->AppendSubMenu(recent, "Open Recent");
    auto* bar = new wxMenuBar;
    bar->Append(file, "&File");
    frame.SetMenuBar(bar);
    bool isOpen = false;
    frame.Bind(wxEVT_MENU_OPEN, [&](wxMenuEvent& event) { isOpen |= event.GetMenu() == recent; });
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); }));

    GtkWidget* item = gtk_menu_get_attach_widget(GTK_MENU(recent->m_menu));
    Desktop::Press({"alt+f"});
    ASSERT_TRUE(WaitUntil([&] { return gtk_widget_get_mapped(item); }));
    HandlePendingEvents();
    GtkAllocation place;
    gtk_widget_get_allocation(item, &place);
    int x = 0, y = 0;
    gdk_window_get_origin(gtk_widget_get_window(item), &x, &y);
    wxUIActionSimulator mouse;
    mouse.MouseMove(x + place.x + place.width / 2, y + place.y + place.height / 2);
    mouse.MouseClick();
    EXPECT_TRUE(WaitUntil([&] { return isOpen; }));

    Desktop::Press({"Escape", "Escape", "Escape"});
    EXPECT_TRUE(WaitUntil([&] { return !gtk_widget_get_mapped(item); }));
    frame.Destroy();
    HandlePendingEvents();
}
