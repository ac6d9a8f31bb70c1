#include "patches/DiffView.h"

#include "core/ThemeColors.h"
#include "support/Controls.h"
#include "support/EditorAppFrame.h"
#include "toolkit/StyledText.h"
#include "toolkit/TextView.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/sizer.h>
#include <wx/stattext.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DiffViewTest : public testing::Test
{
protected:
    DiffViewTest()
    {
        auto* surface = new wxBoxSizer(wxVERTICAL);
        surface->Add(&view, wxSizerFlags(1).Expand());
        app.frame->SetSizer(surface);
        app.frame->Layout();
        EXPECT_TRUE(WaitUntil([this] { return left.LinesOnScreen() > 0; }));
    }

    void Compare(const std::string& left, const std::string& right)
    {
        view.Compare(wxString::FromUTF8(left), "old.cos", wxString::FromUTF8(right), "new.cos");
    }

    /// What its labels say: titles, place and summary.
    std::vector<std::string> Labels()
    {
        std::vector<std::string> labels;
        for (const wxStaticText* label : FindAll<wxStaticText>(view))
            labels.push_back(label->GetLabelText().utf8_string());
        return labels;
    }

    /// Each row of a side as it is shown: its number, how it is marked, and the text with changed characters in braces.
    static std::vector<std::string> Rows(TextView& side)
    {
        std::vector<std::string> rows;
        for (int line = 0; line < side.GetLineCount(); ++line) {
            std::string row = side.MarginGetText(line).utf8_string();
            for (const auto& [marker, sign] : {std::pair(2, '+'), {3, '-'}, {4, '~'}, {5, '.'}}) {
                if (side.MarkerGet(line) & (1 << marker))
                    row += sign;
            }
            row += ' ';
            bool isInBox = false;
            const int end = side.GetLineEndPosition(line);
            for (int place = side.PositionFromLine(line); place <= end; ++place) {
                const bool isChanged =
                    place < end && (side.IndicatorValueAt(4, place) || side.IndicatorValueAt(5, place));
                if (isChanged != isInBox)
                    row += isChanged ? '{' : '}';
                isInBox = isChanged;
                row += StyledText::GetBytes(side, place, std::min(place + 1, end));
            }
            rows.push_back(row);
        }
        return rows;
    }

    EditorAppFrame app;
    DiffView& view = *new DiffView(app.frame, app);
    TextView& left = *FindAll<TextView>(view)[0];
    TextView& right = *FindAll<TextView>(view)[1];
    wxButton& previous = *FindAll<wxButton>(view)[0];
    wxButton& next = *FindAll<wxButton>(view)[1];

    static void Click(wxButton& button)
    {
        wxCommandEvent click(wxEVT_BUTTON, button.GetId());
        button.ProcessWindowEvent(click);
    }
};

TEST_F(DiffViewTest, ShowsLineBesideLineAndWhatDiffers)
{
    Compare("inst\r\nsetv ov05 10\r\nstop\r\n", "inst\nsetv ov05 12\nstop\nendm\n");
    EXPECT_THAT(Rows(left), ElementsAre("1 inst", "2~ setv ov05 1{0}", "3 stop", ". "));
    EXPECT_THAT(Rows(right), ElementsAre("1 inst", "2~ setv ov05 1{2}", "3 stop", "4+ endm"));
    EXPECT_THAT(Labels(), ElementsAre("old.cos", "new.cos", "Difference 1 of 2", "2 differences"));

    Compare("gone\nstay", "stay");
    EXPECT_THAT(Rows(left), ElementsAre("1- gone", "2 stay"));
    EXPECT_THAT(Rows(right), ElementsAre(". ", "1 stay"));
    EXPECT_THAT(Labels(), ElementsAre("old.cos", "new.cos", "Difference 1 of 1", "1 difference"));

    Compare("", "");
    EXPECT_THAT(Rows(left), ElementsAre(" "));
}

TEST_F(DiffViewTest, KeepsTheSidesAlignedWhateverTheLinesHold)
{
    using namespace std::string_literals;
    Compare("a\rb\0c\nend"s, "a\rb\0d\nend"s);
    EXPECT_THAT(Rows(left), ElementsAre("1~ a b\0{c}"s, "2 end"));
    EXPECT_THAT(Rows(right), ElementsAre("1~ a b\0{d}"s, "2 end"));

    Compare("caf\u00e9", "caf\u00e8"); // They differ in the second of their two bytes.
    EXPECT_THAT(Rows(left), ElementsAre("1~ caf{\u00e9}"));
    EXPECT_THAT(Rows(right), ElementsAre("1~ caf{\u00e8}"));
}

TEST_F(DiffViewTest, LeadsFromOneDifferenceToTheNext)
{
    std::string old = "a\n", changed = "A\n";
    for (int part = 0; part < 2; ++part) {
        for (int line = 0; line < 200; ++line)
            (old += "same\n", changed += "same\n");
        (old += "b\n", changed += "B\n");
    }
    Compare(old, changed);
    EXPECT_EQ(Labels()[2], "Difference 1 of 3");
    EXPECT_EQ(left.GetFirstVisibleLine(), 0);
    EXPECT_FALSE(previous.IsEnabled());

    Click(next);
    EXPECT_EQ(Labels()[2], "Difference 2 of 3");
    for (TextView* side : {&left, &right}) {
        EXPECT_LT(side->GetFirstVisibleLine(), 201);
        EXPECT_GT(side->GetFirstVisibleLine() + side->LinesOnScreen(), 201);
    }
    Click(next);
    EXPECT_EQ(Labels()[2], "Difference 3 of 3");
    EXPECT_FALSE(next.IsEnabled());
    Click(previous);
    EXPECT_EQ(Labels()[2], "Difference 2 of 3");
    EXPECT_TRUE(previous.IsEnabled() && next.IsEnabled());
}

TEST_F(DiffViewTest, SaysWhenNothingDiffers)
{
    Compare("a", "b");
    Compare("same\n", "same\r\n");
    EXPECT_THAT(Labels(), ElementsAre("old.cos", "new.cos", "", "Files are identical."));
    EXPECT_FALSE(previous.IsEnabled() || next.IsEnabled());

    view.SetIdenticalMessage("Nothing to do.");
    Compare("", "");
    EXPECT_EQ(Labels()[3], "Nothing to do.");
}

TEST_F(DiffViewTest, CanOnlyBeRead)
{
    const auto type = [this] {
        for (TextView* side : {&left, &right})
            side->AddText("typed");
        return StyledText::GetBytes(left) + StyledText::GetBytes(right);
    };
    EXPECT_THAT(type(), IsEmpty());
    Compare("a", "b");
    EXPECT_EQ(type(), "ab");
    view.ApplyTheme(ThemeColors::Get());
    EXPECT_EQ(type(), "ab");
    EXPECT_THAT(Rows(left), ElementsAre("1~ {a}"));
}

TEST_F(DiffViewTest, ScrollsBothSidesTogether)
{
    std::string text;
    for (int line = 0; line < 300; ++line)
        text += std::string(300, 'x') + "\n";
    Compare(text, text + "more");
    const auto bothAre = [this](int line, int x) {
        const auto is = [=](TextView& side) { return side.GetFirstVisibleLine() == line && side.GetXOffset() == x; };
        return is(left) && is(right);
    };
    left.SetFirstVisibleLine(50);
    EXPECT_TRUE(WaitUntil([&] { return bothAre(50, 0); }));
    right.SetFirstVisibleLine(20);
    right.SetXOffset(90);
    EXPECT_TRUE(WaitUntil([&] { return bothAre(20, 90); }));
    left.SetXOffset(0);
    EXPECT_TRUE(WaitUntil([&] { return bothAre(20, 0); }));

    Compare(text, text); // The left side is the same as before.
    EXPECT_TRUE(bothAre(0, 0));
}

TEST_F(DiffViewTest, ComparesLongTextsInTheBackground)
{
    std::string text;
    for (int line = 0; line < 40000; ++line)
        text += "setv va00 " + std::to_string(line) + "\n";
    Compare(text, text + "first");
    Compare(text, text + "last\nof all");
    EXPECT_TRUE(WaitUntil([this] { return Labels()[3] == "1 difference"; }));
    EXPECT_EQ(right.GetLineCount(), 40002);
    EXPECT_EQ(StyledText::GetLine(right, 40000), "last");

    left.SetFirstVisibleLine(20000);
    for (TextView* side : {&left, &right})
        EXPECT_TRUE(WaitUntil([=] { return side->MarginGetText(20000) == "20001"; }));
}

} // namespace
