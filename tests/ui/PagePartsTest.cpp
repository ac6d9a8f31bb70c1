#include "ui/PageParts.h"

#include "support/Controls.h"
#include "support/Gui.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/stattext.h>

TEST(EmptyPage, BreaksItsTextWhereThereIsNoRoom)
{
    wxFrame frame(nullptr, wxID_ANY, "Test");
    wxWindow& page = *MakeEmptyPage(&frame, "Select a node from the tree to view its properties.");
    frame.SetClientSize(200, 300);
    frame.Show();
    const wxStaticText& label = *FindAll<wxStaticText>(page).front();
    EXPECT_TRUE(WaitUntil([&] { return label.GetSize().y >= 2 * label.GetCharHeight(); }));
    EXPECT_TRUE(page.GetClientRect().Contains(label.GetRect()));
    EXPECT_FALSE(pango_layout_is_ellipsized(gtk_label_get_layout(GTK_LABEL(label.GetHandle()))));
}
