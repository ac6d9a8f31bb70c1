#include "patches/Comparing.h"

#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "core/ThemeColors.h"
#include "patches/DiffFrame.h"
#include "support/Controls.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"
#include "toolkit/StyledText.h"
#include "toolkit/TextView.h"
#include "ui/CommandIds.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/checkbox.h>
#include <wx/stattext.h>

using testing::ElementsAre;

namespace {

class ComparingTest : public testing::Test
{
protected:
    ComparingTest() { home.Write("ball.cos", "inst\r\n\tsetv va00 1\r\nendm\r\n"); }
    ~ComparingTest() override
    {
        for (CaosEditorPanel* editor : GetEditors(app))
            editor->SetModified(false);
    }

    CaosEditorPanel& Open(const std::string& name)
    {
        CaosEditorPanel& editor = *CreateNewEditor(app, wxString(), true);
        wxString error;
        EXPECT_TRUE(editor.Load(FileUtil::FromNativePath(home.Path() / name), error)) << error;
        return editor;
    }

    std::vector<DiffFrame*> Windows() { return FindAll<DiffFrame>(*app.frame); }
    std::string Label(std::size_t index)
    {
        return FindAll<wxStaticText>(*Windows().at(0)).at(index)->GetLabelText().utf8_string();
    }

    PrivateHome home;
    EditorAppFrame app;
    Comparing comparing{app};
    CommandTable& commands = app.GetCommands();
};

TEST_F(ComparingTest, ShowsWhatWasTypedSinceTheLastSave)
{
    CaosEditorPanel& editor = Open("ball.cos");
    commands.Run(ID_CompareWithSaved);
    EXPECT_EQ(Label(3), "Files are identical."); // although the editor wrote the tab as blanks

    wxString text = editor.GetText();
    text.Replace("va00 1", "va00 25");
    editor.SetContent(text, true);
    commands.Run(ID_CompareWithSaved);
    EXPECT_EQ(Label(3), "1 difference");
    EXPECT_EQ(Label(0), "ball.cos (current)");
    EXPECT_EQ(Label(1), "ball.cos (saved)");
    const std::vector<TextView*> sides = FindAll<TextView>(*Windows().at(0));
    EXPECT_EQ(StyledText::GetLine(*sides[0], 1), "    setv va00 25");
    EXPECT_EQ(StyledText::GetLine(*sides[1], 1), "    setv va00 1");
}

TEST_F(ComparingTest, SaysThatTheSavedFileIsGone)
{
    Open("ball.cos");
    std::filesystem::remove(home.Path() / "ball.cos");
    DialogAnswers dialogs({wxID_OK});
    commands.Run(ID_CompareWithSaved);
    EXPECT_EQ(dialogs.texts.at(0).utf8_string(),
              "Compare With Saved: Could not open saved file: " + (home.Path() / "ball.cos").string());
    EXPECT_TRUE(Windows().empty());
}

TEST_F(ComparingTest, ComparesAnEditorOnlyWhenThereIsOne)
{
    const auto enabled = [this] {
        return std::vector{commands.CanRun(ID_CompareFiles), commands.CanRun(ID_CompareWithFile),
                           commands.CanRun(ID_CompareWithSaved)};
    };
    EXPECT_THAT(enabled(), ElementsAre(true, false, false));
    CreateNewEditor(app, wxString(), true);
    EXPECT_THAT(enabled(), ElementsAre(true, true, false));
    Open("ball.cos");
    EXPECT_THAT(enabled(), ElementsAre(true, true, true));
}

TEST_F(ComparingTest, TheNextComparisonComesInTheSameWindow)
{
    const auto& show = app.GetServices().ShowDiffWindow;
    show("a", "R&D.cos", "b", "b.cos");
    DiffFrame& window = *Windows().at(0);
    EXPECT_EQ(window.GetTitle(), "Compare: R&D.cos vs b.cos");
    EXPECT_EQ(Label(0), "R&D.cos");
    window.SetAlwaysOnTop(true);
    window.Close();
    EXPECT_FALSE(window.IsShown());

    show("a", "c.cos", "a", "d.cos");
    EXPECT_THAT(Windows(), ElementsAre(&window));
    EXPECT_TRUE(window.IsShown() && window.IsAlwaysOnTop());
    EXPECT_EQ(window.GetTitle(), "Compare: c.cos vs d.cos");
}

TEST_F(ComparingTest, AWindowFromADarkThemeStaysReadableInALightOne)
{
    Preferences::Current().theme = AppTheme::Dark;
    app.GetServices().ShowDiffWindow("a", "a.cos", "b", "b.cos");
    DiffFrame& window = *Windows().at(0);
    window.ApplyTheme(ThemeColors::ForTheme(AppTheme::Light));
    EXPECT_LT(Find<wxCheckBox>(window)->GetForegroundColour().GetLuminance(), 0.5);
}

} // namespace
