#include "toolkit/StyledText.h"

#include "core/ThemeColors.h"
#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"

#include <gmock/gmock.h>
#include <wx/button.h>
#include <wx/display.h>
#include <wx/frame.h>
#include <wx/menu.h>
#include <wx/panel.h>
#include <wx/sizer.h>
#include <wx/stc/stc.h>
#include <wx/uiaction.h>

#include <vector>

namespace {

TEST(StyledText, LeavesTheMenusTheirKeys)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Keys");
    auto& text = *new wxStyledTextCtrl(&frame);
    StyledText::SetUp(text, ThemeColors::Get());
    StyledText::ReplaceBytes(text, 0, 0, "One TWO");

    struct Key
    {
        const char* name;
        int code;
        int modifiers;
    };
    const Key keys[] = {
        {"Ctrl+D", 'D', wxMOD_CONTROL},
        {"Ctrl+L", 'L', wxMOD_CONTROL},
        {"Ctrl+T", 'T', wxMOD_CONTROL},
        {"Ctrl+U", 'U', wxMOD_CONTROL},
        {"Ctrl+Shift+T", 'T', wxMOD_CONTROL | wxMOD_SHIFT},
        {"Ctrl+Alt+E", 'E', wxMOD_CONTROL | wxMOD_ALT},
    };
    auto* menu = new wxMenu;
    for (int id = 1; const Key& key : keys)
        menu->Append(id++, wxString("Command\t") + key.name);
    auto* bar = new wxMenuBar;
    bar->Append(menu, "Menu");
    frame.SetMenuBar(bar);
    std::vector<int> commands;
    frame.Bind(wxEVT_MENU, [&](wxCommandEvent& event) { commands.push_back(event.GetId()); });

    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); }));
    text.SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return text.HasFocus(); }));

    wxUIActionSimulator user;
    const auto press = [&](int code, int modifiers) {
        user.Char(code, modifiers);
        HandlePendingEvents();
    };
    press('A', wxMOD_CONTROL);
    EXPECT_TRUE(WaitUntil([&] { return text.GetSelectedText() == "One TWO"; }));
    for (const Key& key : keys) {
        const std::size_t before = commands.size();
        press(key.code, key.modifiers);
        EXPECT_TRUE(WaitUntil([&] { return commands.size() > before; })) << key.name;
    }
    EXPECT_THAT(commands, testing::ElementsAre(1, 2, 3, 4, 5, 6));
    EXPECT_EQ(text.GetText(), "One TWO");
    frame.Destroy();
}

TEST(StyledText, HasNoShadeBesideShortLines)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Shade");
    auto& text = *new wxStyledTextCtrl(&frame);
    ThemeColors colours = ThemeColors::Get();
    colours.editorBackground = {200, 210, 220};
    StyledText::SetUp(text, colours);
    text.SetScrollWidth(1);
    text.SetScrollWidthTracking(true);
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); }));
    EXPECT_TRUE(WaitUntil([&] {
        const wxSize size = text.GetClientSize();
        const wxRect edge(text.ClientToScreen(wxPoint(size.x - 20, size.y / 2)), wxSize(20, 1));
        return Desktop::CountPixels(colours.editorBackground, edge) == edge.width;
    }));
    frame.Destroy();
}

TEST(StyledText, TheTabKeyLeadsOutOfATextToRead)
{
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Keys");
    auto* surface = new wxPanel(&frame);
    auto* text = new wxStyledTextCtrl(surface);
    auto* button = new wxButton(surface, wxID_ANY, "Close");
    auto* rows = new wxBoxSizer(wxVERTICAL);
    rows->Add(text, 1, wxEXPAND);
    rows->Add(button);
    surface->SetSizer(rows);
    StyledText::SetUp(*text, ThemeColors::Get());
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive(); }));
    text->SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return text->HasFocus(); }));

    Desktop::Press({"Tab"});
    EXPECT_TRUE(WaitUntil([&] { return text->GetLength() > 0; })) << "It can't be typed";
    text->SetReadOnly(true);
    Desktop::Press({"Tab"});
    EXPECT_TRUE(WaitUntil([&] { return button->HasFocus(); }));
    frame.Destroy();
}

TEST(StyledText, ShowsWordsBesideTheLineAndOnTheScreen)
{
    const wxRect screen = wxDisplay().GetClientArea();
    const wxPoint place(0, screen.GetBottom() - 500);
    auto& frame = *new wxFrame(nullptr, wxID_ANY, "Words", place, wxSize(400, 500), wxBORDER_NONE);
    auto& text = *new wxStyledTextCtrl(&frame);
    StyledText::SetUp(text, ThemeColors::Get());
    text.SetText(wxString('\n', 100));
    ShowWindow(frame);
    ASSERT_TRUE(WaitUntil([&] { return frame.IsActive() && text.GetScreenPosition() == place; }));

    for (const auto& [line, zoom] : {std::pair(0, 0), std::pair(100, 0), std::pair(0, 18)}) {
        text.SetZoom(zoom);
        text.GotoLine(line);
        StyledText::ShowCompletions(text, 0, "aa ab ac ad ae af ag ah ai aj ak al");
        const int height = text.TextHeight(line);
        const wxRect caret(text.ClientToScreen(text.PointFromPosition(text.GetCurrentPos())), wxSize(1, height));
        const auto isWellPlaced = [&] {
            wxRect list;
            GdkWindow* const window = gtk_widget_get_window(text.GetChildren().GetLast()->GetData()->GetHandle());
            gdk_window_get_geometry(window, &list.x, &list.y, &list.width, &list.height);
            return list.height >= 5 * height && screen.Contains(list) && !list.Intersects(caret);
        };
        EXPECT_TRUE(WaitUntil(isWellPlaced)) << line << ' ' << zoom;
        text.AutoCompCancel();
        HandlePendingEvents();
    }
    frame.Destroy();
}

} // namespace
