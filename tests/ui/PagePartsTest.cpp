#include "ui/PageParts.h"

#include "support/Controls.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "ui/WrappedLabel.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/stattext.h>

/// The toolkit needs half a minute for 100,000 characters.
TEST(WrappedLabel, ShowsTheBeginningOfALongText)
{
    wxFrame frame(nullptr, wxID_ANY, "Test");
    WrappedLabel label(&frame);
    wxString text;
    for (int i = 0; i < 20'000; ++i)
        text += "word ";
    label.ShowText(text);
    EXPECT_EQ(label.GetLabelText(), text.Left(2000) + " ...");
    EXPECT_EQ(label.GetToolTipText(), label.GetLabelText());
    label.ShowText(wxString('\n', 100));
    EXPECT_EQ(label.GetLabelText(), wxString('\n', 30) + " ...");
}

TEST(EmptyPage, BreaksItsTextWhereThereIsNoRoom)
{
    wxFrame frame(nullptr, wxID_ANY, "Test");
    wxWindow& page = *MakeEmptyPage(&frame, "Select a node from the tree to view its properties.");
    frame.SetClientSize(200, 300);
    ShowWindow(frame);
    const wxStaticText& label = *FindAll<wxStaticText>(page).front();
    EXPECT_TRUE(WaitUntil([&] { return label.GetSize().y >= 2 * label.GetCharHeight(); }));
    EXPECT_TRUE(page.GetClientRect().Contains(label.GetRect()));
    EXPECT_FALSE(pango_layout_is_ellipsized(gtk_label_get_layout(GTK_LABEL(label.GetHandle()))));
}
