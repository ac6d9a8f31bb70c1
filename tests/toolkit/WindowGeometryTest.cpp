#include "toolkit/WindowGeometry.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/dialog.h>
#include <wx/display.h>
#include <wx/frame.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>
#include <wx/toolbar.h>

#include <algorithm>

/// A window that goes with its test.
struct WindowGeometryTest : testing::Test
{
    ~WindowGeometryTest() override { window->Destroy(); }

    wxFrame* window = new wxFrame(nullptr, wxID_ANY, "Test");
    const wxRect area = wxDisplay(0u).GetClientArea();
};

TEST_F(WindowGeometryTest, LeavesAWindowWhoseTitleCanBeReached)
{
    const wxRect place(area.GetRight() - 79, area.y + 50, 500, 400);
    window->SetSize(place);
    WindowGeometry::EnsureOnScreen(*window);
    EXPECT_EQ(window->GetRect(), place);
}

TEST_F(WindowGeometryTest, BringsALostWindowBackAndFitsItIn)
{
    window->SetSize(wxRect(area.GetRight() + 500, 0, area.width + 300, 400));
    WindowGeometry::EnsureOnScreen(*window);
    EXPECT_EQ(window->GetRect(), wxRect(area.x, area.y + (area.height - 400) / 2, area.width, 400));
}

TEST_F(WindowGeometryTest, LaysAWindowOutForItsRealSizeOnly)
{
    window->SetSize(600, 400);
    window->CreateToolBar()->Realize();
    WindowGeometry::SettleBeforeFirstShow(*window);
    int smallest = 600;
    window->Bind(wxEVT_SIZE, [&](wxSizeEvent& event) {
        event.Skip();
        smallest = std::min(smallest, event.GetSize().x);
    });
    window->Show();
    EXPECT_TRUE(WaitUntil([this] { return window->IsActive(); }));
    EXPECT_EQ(smallest, 600);
}

TEST_F(WindowGeometryTest, ASizeForTheFontLeavesRoomForTheTitle)
{
    constexpr int kHighTitle = 40;
    EXPECT_LE(WindowGeometry::SizeForFont(*window, wxSize(400, 5000)).y + kHighTitle, area.height);
    EXPECT_GE(WindowGeometry::SizeForFont(*window, wxSize(400, 500)).y, 500);
}

TEST_F(WindowGeometryTest, GivesTextsTheRoomThatALargeFontNeeds)
{
    GtkSettings* desktop = gtk_settings_get_default();
    g_object_set(desktop, "gtk-font-name", "Sans 26", nullptr);
    wxDialog dialog(window, wxID_ANY, "Test");
    auto* label = new wxStaticText(&dialog, wxID_ANY, "Search for:", wxDefaultPosition, wxSize(30, -1));
    auto* field = new wxTextCtrl(&dialog, wxID_ANY);
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(label);
    rows->Add(field);
    dialog.SetSizerAndFit(rows);

    WindowGeometry::FitToFont(dialog);
    EXPECT_GE(label->GetSize().x, label->GetTextExtent("Search for:").x);
    EXPECT_GE(field->GetSize().y, field->GetCharHeight());
    EXPECT_GE(dialog.GetClientSize().y, field->GetRect().GetBottom());
    gtk_settings_reset_property(desktop, "gtk-font-name");
}
