#include "core/ThemeColors.h"
#include "support/Controls.h"
#include "support/Desktop.h"
#include "support/DialogAnswers.h"
#include "support/Gui.h"
#include "support/NamedControl.h"
#include "support/ShownWindow.h"
#include "toolkit/ReportList.h"
#include "tools/ColoursPage.h"
#include "tools/ShortcutsPage.h"
#include "ui/ShortcutCaptureDialog.h"

#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/clrpicker.h>
#include <wx/dialog.h>
#include <wx/radiobut.h>
#include <wx/sizer.h>

namespace {

/// A page in a dialog, as the preferences show it.
template<typename Page>
struct PageTest : testing::Test
{
    PageTest()
    {
        preferences.theme = AppTheme::Light;
        dialog.SetSizer(new wxBoxSizer(wxVERTICAL));
    }

    void Open()
    {
        page = new Page(&dialog, preferences);
        dialog.GetSizer()->Add(page, wxSizerFlags(1).Expand());
        dialog.GetSizer()->Add(dialog.CreateButtonSizer(wxOK | wxCANCEL));
        ShowWindow(dialog);
        dialog.Layout();
        // A dialog that it opened before would come up behind it.
        EXPECT_TRUE(WaitUntil([this] { return dialog.IsActive(); }));
    }

    void Press(const char* button)
    {
        auto& pressed = GetNamed<wxButton>(dialog, button);
        wxCommandEvent event(wxEVT_BUTTON, pressed.GetId());
        pressed.ProcessWindowEvent(event);
    }

    Preferences Store()
    {
        Preferences result = preferences;
        page->Store(result);
        return result;
    }

    Preferences preferences;
    wxDialog dialog{nullptr, wxID_ANY, "Preferences", wxDefaultPosition, wxSize(540, 650)};
    Page* page = nullptr;
};

struct ShortcutsPageTest : PageTest<ShortcutsPage>
{
    /// The row of a command, selected.
    long Select(const wxString& label)
    {
        auto& list = *Find<ReportList>(dialog);
        const long row = list.FindItem(-1, label);
        list.SelectRow(row);
        return row;
    }

    /// Presses a key in the dialog that asks for it.
    void PressWhenAsked(const char* key, DialogAnswers& answers)
    {
        answers.onDialog = [this, key, &answers] {
            if (answers.texts.size() > 1)
                return;
            page->CallAfter([key] {
                EXPECT_TRUE(WaitUntil([] { return Desktop::FrontTitle() == "Set Shortcut"; }));
                Desktop::Press({key});
            });
        };
    }

    wxString ShownKeys(const wxString& label) { return Find<ReportList>(dialog)->GetItemText(Select(label), 1); }
};

TEST_F(ShortcutsPageTest, EnterAsksForTheKeysOfTheSelectedCommand)
{
    preferences.shortcuts = {{"file.new", ""}, {"unknown", "F4"}};
    Open();
    EXPECT_EQ(ShownKeys("New CAOS Script"), "(none)");
    EXPECT_EQ(ShownKeys("Check Syntax"), "Ctrl+Shift+C");
    Find<ReportList>(dialog)->SetFocus();
    ASSERT_TRUE(WaitUntil([&] { return dialog.IsActive() && wxWindow::FindFocus(); }));

    DialogAnswers answers({wxID_NONE});
    PressWhenAsked("F7", answers);
    Desktop::Press({"Return"});
    ASSERT_TRUE(WaitUntil([&] { return ShownKeys("Check Syntax") == "F7"; }));
    EXPECT_TRUE(dialog.IsShown()) << "Enter pressed OK";
    EXPECT_EQ(Store().shortcuts,
              (Shortcuts::Overrides{{"file.new", ""}, {"tools.checkSyntax", "F7"}, {"unknown", "F4"}}));
}

TEST_F(ShortcutsPageTest, AsksBeforeItTakesKeysThatTheUserGaveToAnotherCommand)
{
    preferences.shortcuts = {{"file.new", "F7"}};
    Open();
    Select("Check Syntax");
    DialogAnswers answers({wxID_NONE, wxID_NO});
    PressWhenAsked("F7", answers);
    Press("Change...");
    EXPECT_TRUE(answers.texts.back().StartsWith("Shortcut In Use: F7 is already used by New CAOS Script."));
    EXPECT_EQ(Store().shortcuts, preferences.shortcuts);
}

TEST_F(ShortcutsPageTest, ResetsOneCommandOrAll)
{
    preferences.shortcuts = {{"file.new", ""}, {"file.open", "F7"}, {"file.save", "F8"}};
    Open();
    Select("Open...");
    Press("Reset");
    EXPECT_EQ(ShownKeys("Open..."), "Ctrl+O");
    EXPECT_EQ(Store().shortcuts, (Shortcuts::Overrides{{"file.new", ""}, {"file.save", "F8"}}));

    DialogAnswers answers({wxID_NO, wxID_YES});
    Press("Reset All");
    EXPECT_EQ(Store().shortcuts.size(), 2u);
    Press("Reset All");
    EXPECT_TRUE(Store().shortcuts.empty());
    EXPECT_EQ(ShownKeys("Save"), "Ctrl+S");
}

struct ColoursPageTest : PageTest<ColoursPage>
{
    wxColourPickerCtrl& GetPicker(const char* label)
    {
        return dynamic_cast<wxColourPickerCtrl&>(*GetNamed<wxColourPickerWidget>(dialog, label).GetParent());
    }

    /// Chooses a colour as the user does in the picker's own dialog.
    void Choose(const char* label, const wxColour& colour)
    {
        wxColourPickerCtrl& picker = GetPicker(label);
        picker.SetColour(colour);
        wxColourPickerEvent event(&picker, picker.GetId(), colour);
        picker.ProcessWindowEvent(event);
    }

    wxColour ShownColour(const char* label) { return GetPicker(label).GetColour(); }

    void ShowTheme(const char* name)
    {
        auto& button = GetNamed<wxRadioButton>(dialog, name);
        button.SetValue(true);
        wxCommandEvent event(wxEVT_RADIOBUTTON, button.GetId());
        button.ProcessWindowEvent(event);
    }
};

TEST_F(ColoursPageTest, KeepsTheColoursOfBothThemesApart)
{
    preferences.darkColours = {{"syntaxNumber", {9, 9, 9}}};
    Open();
    const wxColour green = ShownColour("Comments");
    Choose("Comments", *wxLIGHT_GREY);
    ShowTheme("Dark");
    EXPECT_EQ(ShownColour("Numbers"), wxColour(9, 9, 9));
    EXPECT_NE(ShownColour("Comments"), *wxLIGHT_GREY);
    Choose("Strings", *wxRED);
    ShowTheme("Light");
    EXPECT_EQ(ShownColour("Comments"), *wxLIGHT_GREY);

    using Colours = std::map<wxString, Colour>;
    EXPECT_EQ(Store().lightColours, (Colours{{"syntaxComment", {192, 192, 192}}}));
    EXPECT_EQ(Store().darkColours, (Colours{{"syntaxNumber", {9, 9, 9}}, {"syntaxString", {255, 0, 0}}}));
    Choose("Comments", green);
    EXPECT_EQ(Store().lightColours, Colours());
}

TEST_F(ColoursPageTest, ResetsTheThemeThatIsShown)
{
    preferences.theme = AppTheme::Dark;
    preferences.lightColours = preferences.darkColours = {{"syntaxNumber", {9, 9, 9}}};
    Open();
    EXPECT_FALSE(page->WasReset());
    Press("Reset Colors to Theme Defaults");
    EXPECT_TRUE(page->WasReset());
    EXPECT_NE(ShownColour("Numbers"), wxColour(9, 9, 9));
    EXPECT_TRUE(Store().darkColours.empty());
    EXPECT_EQ(Store().lightColours, preferences.lightColours);
}

} // namespace
