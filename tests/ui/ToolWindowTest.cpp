/*
 * Checks how a tool window closes, returns, stays above others and takes on a theme, with a small
 * search window as the example. The fixture opens a main frame, then brings up the tool window
 * over it and waits for the keyboard to reach the search field. Stacking is read back from the
 * window manager and some colours from the screen, since both change some time after the call,
 * which is why most checks wait.
 */
#include "ui/ToolWindow.h"

#include "core/ThemeColors.h"
#include "support/Desktop.h"
#include "support/Gui.h"
#include "support/ShownWindow.h"
#include "toolkit/ToolkitColour.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <wx/button.h>
#include <wx/checkbox.h>
#include <wx/dialog.h>
#include <wx/listbox.h>
#include <wx/listctrl.h>
#include <wx/panel.h>
#include <wx/sizer.h>
#include <wx/textctrl.h>
#include <wx/uiaction.h>

#include <algorithm>
#include <vector>

namespace {

class SearchWindow : public ToolWindow
{
public:
    explicit SearchWindow(wxWindow* parent) : ToolWindow(parent, "Search", wxSize(400, 300))
    {
        // Names the field that BringUp focuses and whose text it selects.
        SetSearchField(*query);
        auto* rows = new wxBoxSizer(wxVERTICAL);
        for (wxWindow* row : std::initializer_list<wxWindow*>{list, results, query, button, onTop})
            rows->Add(row);
        surface->SetSizer(rows);
    }

    // Stays ahead of the controls below, which are created in this order and take it as their
    // parent.
    wxPanel* surface = new wxPanel(this);
    wxListBox* list = new wxListBox(surface, wxID_ANY);
    wxListCtrl* results = new wxListCtrl(surface, wxID_ANY, wxDefaultPosition, wxSize(200, 60));
    wxTextCtrl* query = new wxTextCtrl(surface, wxID_ANY);
    wxButton* button = new wxButton(surface, wxID_ANY, "Search");
    wxCheckBox* onTop = CreateAlwaysOnTopBox(surface);
};

GdkWindow* GetDesktopWindow(const wxWindow& window)
{
    // Null until the widget is realized, so the window has to be shown first.
    return gtk_widget_get_window(window.GetHandle());
}

/// All windows of the desktop, the lowest first.
std::vector<GdkWindow*> ReadStack()
{
    std::vector<GdkWindow*> stack;
    // The list and a reference to each window in it belong to the caller, and both are released
    // below. The pointers returned are therefore fit for comparing only. Where the window manager
    // reports no stack, the list is null and the result empty.
    GList* windows = gdk_screen_get_window_stack(gdk_screen_get_default());
    for (const GList* item = windows; item; item = item->next)
        stack.push_back(GDK_WINDOW(item->data));
    g_list_free_full(windows, g_object_unref);
    return stack;
}

class ToolWindowTest : public testing::Test
{
protected:
    ToolWindowTest()
    {
        ShowWindow(*frame);
        EXPECT_TRUE(WaitUntil([this] { return frame->IsActive(); }));
        BringUp();
    }
    ~ToolWindowTest() override { frame->Destroy(); }

    void BringUp()
    {
        window->BringUp();
        // Waits for both, as a window can be active before its field has the focus.
        EXPECT_TRUE(WaitUntil([this] { return window->IsActive() && window->query->HasFocus(); }));
    }

    /// Whether the window manager keeps it above others.
    bool IsAbove() const
    {
        guchar* states = nullptr;
        gint size = 0;
        gdk_property_get(GetDesktopWindow(*window), gdk_atom_intern("_NET_WM_STATE", FALSE),
                         gdk_atom_intern("ATOM", FALSE), 0, 1000, FALSE, nullptr, nullptr, &size, &states);
        const auto* first = reinterpret_cast<const GdkAtom*>(states);
        // GDK hands over atoms as GdkAtom values and gives the size in bytes: with 8-byte atoms,
        // 16 bytes are two states. Without the property the size stays 0, nothing is counted and
        // the answer is false.
        const auto count = static_cast<std::size_t>(size) / sizeof(GdkAtom);
        const bool isAbove = std::count(first, first + count, gdk_atom_intern("_NET_WM_STATE_ABOVE", FALSE)) > 0;
        g_free(states);
        return isAbove;
    }

    wxFrame* frame = new wxFrame(nullptr, wxID_ANY, "Main");
    SearchWindow* window = new SearchWindow(frame);
};

TEST_F(ToolWindowTest, ClosesWithCtrlWAndComesBackReadyForANewSearch)
{
    window->query->SetValue("norn");
    wxUIActionSimulator().Char('W', wxMOD_CONTROL);
    EXPECT_TRUE(WaitUntil([this] { return !window->IsShown(); }));

    BringUp();
    // Closing only hid the window, so the text is still there. It comes back selected, and typing
    // replaces it.
    EXPECT_EQ(window->query->GetStringSelection(), "norn");
}

TEST_F(ToolWindowTest, StaysOpenWhenItsOwnHandlerWantsIt)
{
    bool isDone = false;
    // Runs before the window's own close handling. Skip passes the event on to that, which hides
    // the window; Veto without Skip ends it here.
    window->Bind(wxEVT_CLOSE_WINDOW, [&](wxCloseEvent& event) { isDone ? event.Skip() : event.Veto(); });
    window->Close();
    EXPECT_TRUE(window->IsShown());
    isDone = true;
    window->Close();
    EXPECT_FALSE(window->IsShown());
}

TEST_F(ToolWindowTest, StaysAboveOtherWindowsWhileTheUserWantsIt)
{
    EXPECT_FALSE(IsAbove());
    for (const bool onTop : {true, false}) {
        window->onTop->SetValue(onTop);
        // SetValue sends no event, so the click that the window listens for is made by hand.
        wxCommandEvent click(wxEVT_CHECKBOX);
        click.SetInt(onTop);
        window->onTop->ProcessWindowEvent(click);
        EXPECT_TRUE(WaitUntil([&] { return IsAbove() == onTop; })) << onTop;
        EXPECT_EQ(window->IsAlwaysOnTop(), onTop);
    }
}

TEST_F(ToolWindowTest, StaysOnTopOfItsParentAloneWhileThereIsAQuestion)
{
    window->SetAlwaysOnTop(true);
    ASSERT_TRUE(WaitUntil([this] { return IsAbove(); }));
    wxDialog question(frame, wxID_ANY, "Save?");
    // Queued beforehand because ShowModal blocks until EndModal; the check runs inside the
    // dialog's event loop, when the question has a desktop window.
    question.CallAfter([&] {
        const std::vector<GdkWindow*> wanted = {GetDesktopWindow(*frame), GetDesktopWindow(*window),
                                                GetDesktopWindow(question)};
        // Compares the whole stack, lowest first, so any further window open on the desktop would
        // make this fail.
        EXPECT_TRUE(WaitUntil([&] { return !IsAbove() && ReadStack() == wanted; }));
        question.EndModal(wxID_CANCEL);
    });
    question.ShowModal();
    // The user's choice outlasts the question and takes effect again once it is closed.
    EXPECT_TRUE(WaitUntil([this] { return IsAbove(); }));
}

TEST_F(ToolWindowTest, TakesTheThemesColoursAndGivesThemBack)
{
    const auto backgrounds = [this] {
        std::vector<Colour> colours;
        // The expected lists below follow this order: surface, query, list.
        for (const wxWindow* part : std::initializer_list<wxWindow*>{window->surface, window->query, window->list})
            colours.push_back(FromToolkitColour(part->GetBackgroundColour()));
        return colours;
    };
    const std::vector<Colour> usual = backgrounds();
    const ThemeColors dark = ThemeColors::ForTheme(AppTheme::Dark);

    window->ApplyTheme(dark);
    EXPECT_EQ(backgrounds(), (std::vector<Colour>{dark.controlBackground, dark.panelBackground, dark.panelBackground}));
    EXPECT_EQ(FromToolkitColour(window->query->GetForegroundColour()), dark.panelText);
    // Buttons get no background of their own from the theme.
    EXPECT_FALSE(window->button->UseBackgroundColour());
    window->ApplyTheme(ThemeColors::ForTheme(AppTheme::Light));
    // The light theme means the toolkit's own colours, as they were before any theme was applied.
    EXPECT_EQ(backgrounds(), usual);
}

TEST_F(ToolWindowTest, ResultsStandOnTheirOwnBackgroundInEachTheme)
{
    const Colour usual = FromToolkitColour(wxSystemSettings::GetColour(wxSYS_COLOUR_WINDOW));
    // Counts what is really painted, not the colour that the control reports. The list is empty
    // and asks for 200 by 60, some 12,000 pixels, so 1000 leaves room for borders and headings.
    const auto isUsual = [&] { return Desktop::CountPixels(usual, window->results->GetScreenRect()) > 1000; };
    // Light comes twice to show that the dark background is also taken away again.
    for (const AppTheme theme : {AppTheme::Light, AppTheme::Dark, AppTheme::Light}) {
        window->ApplyTheme(ThemeColors::ForTheme(theme));
        EXPECT_TRUE(WaitUntil([&] { return isUsual() == (theme == AppTheme::Light); }));
    }
}

} // namespace
