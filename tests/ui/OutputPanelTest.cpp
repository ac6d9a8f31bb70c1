#include "ui/OutputPanel.h"

#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/SampleDocument.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/textctrl.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class OutputPanelTest : public testing::Test
{
protected:
    OutputPanelTest()
    {
        panel.SetNavigationTarget(&app);
        for (const int number : {0, 2, 3, 7})
            app.documents.push_back(new SampleDocument(&frame, "script", number));
    }
    ~OutputPanelTest() override { frame.Destroy(); }

    wxTextCtrl& Text() { return dynamic_cast<wxTextCtrl&>(*panel.GetChildren()[0]); }

    /// The lines that were shown, from 1, with the numbers of their documents.
    std::vector<std::pair<int, int>> Places() const
    {
        std::vector<std::pair<int, int>> places;
        for (const SampleDocument* document : GetDocuments<SampleDocument>(app)) {
            for (const int line : document->shownLines)
                places.emplace_back(document->GetNumber(), line + 1);
        }
        return places;
    }

    void PressEnter()
    {
        wxKeyEvent event(wxEVT_KEY_DOWN);
        event.m_keyCode = WXK_RETURN;
        Text().ProcessWindowEvent(event);
    }

    void DoubleClick(int line)
    {
        Text().SetInsertionPoint(Text().XYToPosition(0, line));
        wxMouseEvent event(wxEVT_LEFT_DCLICK);
        Text().ProcessWindowEvent(event);
        HandlePendingEvents();
    }

    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Output");
    OutputPanel& panel = *new OutputPanel(&frame);
};

TEST_F(OutputPanelTest, ADoubleClickLeadsToThePlaceOfItsMessage)
{
    panel.AppendChecked("no place", {});
    panel.AppendChecked("first\nsecond\nthird", {2, 10});
    panel.AppendChecked("last", {3, 4});
    for (int line = 0; line <= 5; ++line)
        DoubleClick(line);
    EXPECT_THAT(Places(), ElementsAre(Pair(2, 10), Pair(3, 4)));
}

TEST_F(OutputPanelTest, EnterLeadsToThePlaceOfItsLine)
{
    panel.AppendChecked("first", {2, 10});
    panel.AppendChecked("second", {3, 4});
    Text().SetInsertionPoint(Text().XYToPosition(2, 1));
    PressEnter();
    EXPECT_THAT(Places(), ElementsAre(Pair(3, 4)));
}

TEST_F(OutputPanelTest, TheKeyboardComesToTheFirstPlaceAndThenGoesOnWhereItWas)
{
    panel.SetFocus();
    PressEnter();
    panel.AppendChecked("Checking", {});
    panel.AppendChecked("first", {2, 10});
    panel.AppendChecked("second", {3, 4});
    panel.SetFocus();
    PressEnter();
    Text().SetInsertionPoint(Text().XYToPosition(0, 2));
    panel.SetFocus();
    PressEnter();
    EXPECT_THAT(Places(), ElementsAre(Pair(2, 10), Pair(3, 4)));
}

TEST_F(OutputPanelTest, WhatAGameAnswersNeverMovesTheLinks)
{
    // The control breaks lines at all of these, and takes nothing that holds a NUL.
    panel.AppendChecked(wxString("a\rb\r\nc\0d", 8) + wxString::FromUTF8("\u2029e"), {1, 1});
    panel.AppendChecked("here", {2, 2});
    EXPECT_EQ(panel.GetText(), "a\nb\ncd\ne\nhere\n");
    DoubleClick(4);
    EXPECT_THAT(Places(), ElementsAre(Pair(2, 2)));
}

TEST_F(OutputPanelTest, KeepsTheLastLinesAndTheirPlaces)
{
    for (int i = 0; i < 5001; ++i)
        panel.AppendChecked(wxString::Format("%d", i), {0, i});
    EXPECT_EQ(panel.GetText().BeforeFirst('\n'), "1001");
    EXPECT_EQ(panel.Entries().size(), 4000u);
    DoubleClick(0);
    DoubleClick(3999);
    EXPECT_THAT(Places(), ElementsAre(Pair(0, 1001), Pair(0, 5000)));

    panel.Clear();
    panel.AppendChecked("new", {7, 8});
    EXPECT_EQ(panel.GetText(), "new\n");
    DoubleClick(0);
    EXPECT_EQ(Places().back(), std::pair(7, 8));
}

TEST_F(OutputPanelTest, TakesNoMoreOfALongReplyThanItKeeps)
{
    panel.AppendChecked(wxString('x', 5'000'000), {1, 1});
    EXPECT_EQ(panel.GetText(), wxString('x', 100'000) + " ...\n");

    panel.Clear();
    wxString reply;
    for (int i = 0; i < 10'000; ++i)
        reply << i << '\n';
    panel.AppendChecked(reply + "end", {2, 2});
    EXPECT_TRUE(panel.GetText().StartsWith("6001\n") && panel.GetText().EndsWith("\nend\n"));
    EXPECT_EQ(panel.Entries().size(), 4000u);

    for (int i = 0; i < 15; ++i)
        panel.AppendChecked(wxString('x', 90'000), {3, i});
    EXPECT_LT(panel.GetText().length(), 1'000'000u);
    panel.AppendChecked("last", {7, 4});
    DoubleClick(static_cast<int>(panel.Entries().size()) - 1);
    EXPECT_THAT(Places(), ElementsAre(Pair(7, 4)));
}

TEST_F(OutputPanelTest, FollowsZoomAndColours)
{
    const int size = Preferences::Current().editorFontSize - 1;
    EXPECT_EQ(Text().GetFont().GetPointSize(), size);
    panel.ApplyZoom(3);
    EXPECT_EQ(Text().GetFont().GetPointSize(), size + 3);
    panel.ApplyZoom(-20);
    EXPECT_EQ(Text().GetFont().GetPointSize(), 2);

    panel.AppendChecked("text", {});
    ThemeColors colours;
    colours.panelText = {1, 2, 3};
    colours.panelBackground = {4, 5, 6};
    panel.ApplyTheme(colours);
    wxTextAttr style;
    ASSERT_TRUE(Text().GetStyle(1, style));
    EXPECT_EQ(style.GetTextColour(), wxColour(1, 2, 3));
    EXPECT_EQ(Text().GetBackgroundColour(), wxColour(4, 5, 6));
}

} // namespace
