#include "tools/PreferencesDialog.h"

#include "support/Controls.h"
#include "support/DialogAnswers.h"
#include "support/PrivateHome.h"
#include "support/ShownWindow.h"

#include <gmock/gmock.h>
#include <gtk/gtk.h>
#include <wx/button.h>
#include <wx/checkbox.h>
#include <wx/combobox.h>
#include <wx/notebook.h>
#include <wx/slider.h>
#include <wx/spinctrl.h>
#include <wx/statbox.h>
#include <wx/stattext.h>

using testing::ElementsAre;

namespace {

/// Each setting that the dialog shows, with another value than at first.
constexpr const char* kOtherSettings = R"([General]
LayoutMode=0
Theme=1
DefaultGameVersion=5
WikiUrlTemplate=https://wiki.example/%s
[Editor]
FontName=Terminus
FontSize=20
TabWidth=2
IndentUseTabs=1
DecodeOnHover=0
ReferenceOnHover=0
VariableDescriptionsOnHover=0
CollapseMetadataOnOpen=0
PreserveNewlinesOnReformat=0
ReformatOnPaste=0
IndentComments=1
AutoIndentWhileTyping=0
TabCompletion=0
WatchFilesForChanges=0
ShowTickBoundaries=1
ConfirmReplaceScript=0
[CommandLine]
Opacity=42
AttachToGame=1
AssumeHots=0
GlobalHotkeyEnabled=1
GlobalHotkey=Ctrl+Alt+K
UseEditorFont=0
FontName=Hack
FontSize=9
[Notifications]
ErrorBeep=1
ErrorPopup=1
[AutoRecovery]
Enabled=0
[Scriptorium]
AutoLoad=0
)";

class PreferencesDialogTest : public testing::Test
{
protected:
    ~PreferencesDialogTest() override { dialog.Destroy(); }

    /// The settings that the dialog would leave behind.
    Preferences Stored() const
    {
        Preferences stored;
        dialog.Store(stored);
        return stored;
    }

    /// A control of the dialog by the text that it shows.
    template<typename Control>
    Control& Get(const wxString& label)
    {
        for (Control* control : FindAll<Control>(dialog))
            if (control->GetLabelText() == label)
                return *control;
        throw std::runtime_error("No such control: " + label.utf8_string());
    }

    static void Send(wxWindow& control, wxEventType type, int value = 0)
    {
        wxCommandEvent event(type, control.GetId());
        event.SetInt(value);
        control.ProcessWindowEvent(event);
    }
    static void Click(wxButton& button) { Send(button, wxEVT_BUTTON); }
    static void Tick(wxCheckBox& box, bool isTicked)
    {
        box.SetValue(isTicked);
        Send(box, wxEVT_CHECKBOX, isTicked);
    }

    PrivateHome home;
    Preferences shown{"Ctrl+Alt+C"};
    std::vector<int> previews;
    PreferencesDialog& dialog =
        *new PreferencesDialog(nullptr, shown, [this](int opacity) { previews.push_back(opacity); });
};

TEST_F(PreferencesDialogTest, EachControlKeepsItsSetting)
{
    const auto save = [this](Preferences preferences) {
        std::filesystem::remove(Preferences::GetConfigPath().utf8_string());
        preferences.Save();
        return home.Read(Preferences::GetConfigPath().utf8_string());
    };
    home.Write(Preferences::GetConfigPath().utf8_string(), kOtherSettings);
    shown.Load();
    shown.rememberOverlayPosition = true;
    PreferencesDialog other(nullptr, shown, [](int) {});
    Preferences stored;
    other.Store(stored);
    EXPECT_EQ(save(stored), save(shown));
    EXPECT_TRUE(stored.rememberOverlayPosition);
}

TEST_F(PreferencesDialogTest, TakesWhatIsTyped)
{
    const std::vector<wxComboBox*> fonts = FindAll<wxComboBox>(dialog);
    fonts[0]->SetValue("Comic Mono");
    EXPECT_EQ(Stored().editorFontName, "Comic Mono");
    // Digits stay text until the field is left.
    gtk_entry_set_text(GTK_ENTRY(FindAll<wxSpinCtrl>(dialog)[0]->GetHandle()), "31");
    EXPECT_EQ(Stored().editorFontSize, 31);
}

TEST_F(PreferencesDialogTest, TheCommandLineHasAFontOfItsOwnWhenTheUserWantsIt)
{
    const wxWindow& font = *FindAll<wxComboBox>(dialog)[1];
    EXPECT_FALSE(font.IsEnabled());
    Tick(Get<wxCheckBox>("Use the editor font"), false);
    EXPECT_TRUE(font.IsEnabled());
}

TEST_F(PreferencesDialogTest, ShowsTheOpacityWhileItIsChosen)
{
    auto& slider = *Find<wxSlider>(dialog);
    slider.SetValue(35);
    Send(slider, wxEVT_SLIDER);
    EXPECT_THAT(previews, ElementsAre(35));
    EXPECT_NO_THROW(Get<wxStaticText>("35%"));
    EXPECT_EQ(shown.overlayOpacity, 90);
}

TEST_F(PreferencesDialogTest, AHotkeyWithoutKeysIsOff)
{
    auto& change = Get<wxButton>("Change...");
    EXPECT_FALSE(change.IsEnabled());
    Tick(Get<wxCheckBox>("Open the popup even when Velk is not in front"), true);
    EXPECT_TRUE(change.IsEnabled());
    EXPECT_TRUE(Stored().globalHotkeyEnabled);

    change.CallAfter([] {
        wxWindow* capture = wxTopLevelWindows.GetLast()->GetData();
        Click(*dynamic_cast<wxButton*>(capture->FindWindow(wxID_REMOVE)));
    });
    Click(change);
    EXPECT_NO_THROW(Get<wxStaticText>("(none)"));
    EXPECT_EQ(Stored().globalHotkey, "");
    EXPECT_FALSE(Stored().globalHotkeyEnabled);
}

TEST_F(PreferencesDialogTest, OffersNothingThatWaylandForbids)
{
    home.Set("WAYLAND_DISPLAY", "wayland-0");
    shown.attachToGame = shown.globalHotkeyEnabled = true;
    PreferencesDialog onWayland(nullptr, shown, [](int) {});
    int disabled = 0;
    for (const wxCheckBox* box : FindAll<wxCheckBox>(onWayland)) {
        if (!box->IsEnabled()) {
            EXPECT_THAT(box->GetToolTipText().utf8_string(), testing::StartsWith("Wayland doesn't"));
            ++disabled;
        }
    }
    EXPECT_EQ(disabled, 2);
    Preferences stored = shown;
    onWayland.Store(stored);
    EXPECT_FALSE(stored.attachToGame || stored.globalHotkeyEnabled);
}

TEST_F(PreferencesDialogTest, ItsFramesShowAllThatTheyHold)
{
    ASSERT_TRUE(ShowInFrame(dialog));
    auto& pages = *Find<wxNotebook>(dialog);
    for (std::size_t i = 0; i < pages.GetPageCount(); ++i) {
        pages.SetSelection(i);
        for (wxStaticBox* frame : FindAll<wxStaticBox>(*pages.GetPage(i))) {
            for (const wxWindow* part : frame->GetChildren()) {
                const auto isWhole = [part] {
                    GtkWidget* inside = gtk_widget_get_parent(part->GetHandle());
                    return part->GetRect().GetBottom() < gtk_widget_get_allocated_height(inside);
                };
                ASSERT_TRUE(WaitUntil(isWhole)) << part->GetLabel() << " in " << frame->GetLabel();
            }
        }
    }
}

TEST_F(PreferencesDialogTest, ResetsOnlyWhenTheUserMeansIt)
{
    auto& reset = Get<wxButton>("Reset to Defaults");
    DialogAnswers answers({wxID_NO});
    Click(reset);
    EXPECT_EQ(dialog.GetReturnCode(), 0);
    EXPECT_FALSE(answers.isYesDefault);
}

} // namespace
