#include "core/FileUtil.h"
#include "editor/ScriptEditors.h"
#include "formats/SampleCobs.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/GoneNetwork.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <wx/stc/stc.h>

using testing::ElementsAre;
using testing::StartsWith;

namespace {

class SaveQuestionTest : public testing::Test
{
protected:
    wxString Path(const char* name) const { return FileUtil::FromNativePath(home.Path() / name); }

    const PrivateHome home;
    EditorAppFrame app;
    CaosEditorPanel& editor = *CreateNewEditor(app, "bell", true);
};

TEST_F(SaveQuestionTest, ComesOnlyForChanges)
{
    const DialogAnswers answers;
    editor.SetContent("stop\n", false);
    EXPECT_TRUE(editor.PromptSaveIfModified());
}

TEST_F(SaveQuestionTest, SavesOnlyOnAnExplicitYes)
{
    editor.Origin().SetSource(std::make_unique<FileSource>(Path("bell.cos")));
    editor.GetTextControl().AddText("stop\n");
    {
        // Escape answers like the button to cancel.
        const DialogAnswers answers({wxID_CANCEL, wxID_NO});
        EXPECT_FALSE(editor.PromptSaveIfModified());
        EXPECT_TRUE(editor.PromptSaveIfModified());
        EXPECT_EQ(answers.texts[0], "Kestrix: Save changes to 'bell'?");
    }
    EXPECT_TRUE(editor.IsModified());
    EXPECT_FALSE(wxFileExists(Path("bell.cos")));

    const DialogAnswers answers({wxID_YES});
    EXPECT_TRUE(editor.PromptSaveIfModified());
    EXPECT_FALSE(editor.IsModified());
    EXPECT_EQ(home.Read("bell.cos"), "stop\r\n");
    EXPECT_THAT(app.savedFiles, ElementsAre(Path("bell.cos")));
}

TEST_F(SaveQuestionTest, AFailedSaveKeepsTheEditorOpenAndTheFileAsItWas)
{
    home.Write("bell.cos", "old");
    editor.Origin().SetSource(std::make_unique<FileSource>(Path("bell.cos")));
    editor.GetTextControl().AddText(L"outs \"\u0436\""); // which the games can't store
    const DialogAnswers answers({wxID_YES, wxID_OK});
    EXPECT_FALSE(editor.PromptSaveIfModified());
    EXPECT_THAT(answers.texts[1].utf8_string(), StartsWith("Error: Failed to save file.\n\n"));
    EXPECT_TRUE(editor.IsModified());
    EXPECT_EQ(home.Read("bell.cos"), "old");
}

TEST_F(SaveQuestionTest, ACatalogueWhoseFileIsGoneCanStillBeSaved)
{
    editor.SetPlainText();
    editor.Origin().SetSource(std::make_unique<FileSource>(Path("pet.catalogue")));
    editor.GetTextControl().AddText(L"\u0436");
    wxString error;
    EXPECT_TRUE(editor.SaveToFile(Path("other.catalogue"), error)) << error;
    EXPECT_EQ(home.Read("other.catalogue"), "\xEF\xBB\xBF\xD0\xB6");

    home.Write("pet.catalogue", "This one is in the games' own letters.");
    EXPECT_FALSE(editor.SaveToFile(Path("pet.catalogue"), error));
}

TEST_F(SaveQuestionTest, ACatalogueKeepsItsFormWhenItsFileIsGone)
{
    const std::pair<std::string, std::string> cases[] = {
        {"\xEF\xBB\xBF\"\xC3\xA9\"\n", "\xEF\xBB\xBF\"\xC3\xA9\"\n"},
        {"\"\xE9\"\n", "\"\xE9\"\n"},
        {"\"\xE9\"\r\n", "\"\xE9\"\r\n"},
        {std::string("\xFF\xFE\x36\x04\r\0\n\0", 8), "\xEF\xBB\xBF\xD0\xB6\r\n"},
    };
    for (const auto& [before, after] : cases) {
        for (const bool isGone : {false, true}) {
            home.Write("pet.catalogue", before);
            wxString error;
            ASSERT_TRUE(editor.Load(Path("pet.catalogue"), error)) << error;
            if (isGone)
                std::filesystem::remove(home.Path() / "pet.catalogue");
            EXPECT_TRUE(editor.SaveToFile(Path("pet.catalogue"), error)) << error;
            EXPECT_EQ(home.Read("pet.catalogue"), after) << isGone;
        }
    }
}

TEST_F(SaveQuestionTest, PutsAScriptBackWhereItBelongs)
{
    editor.Origin().SetSource(std::make_unique<ContainerSource>(Path("gone.cob"), "cob2:0:remove", ""));
    editor.GetTextControl().AddText("stop");
    DialogAnswers answers({wxID_YES, wxID_OK, wxID_YES, wxID_OK});
    EXPECT_FALSE(editor.PromptSaveIfModified());
    EXPECT_THAT(answers.texts[1].utf8_string(), StartsWith("Error: Failed to save script to container: "));

    editor.Origin().SetSource(std::make_unique<BootstrapSource>("/boot/bell.cos", ""));
    EXPECT_FALSE(editor.PromptSaveIfModified());
    EXPECT_THAT(answers.texts[3].utf8_string(), StartsWith("Error: Failed to save script back to bootstrap file."));
    EXPECT_TRUE(editor.IsModified());
}

TEST_F(SaveQuestionTest, AScriptThatIsBackInItsObjectFileCountsAsSaved)
{
    home.Write("toy.cob", kCob2);
    editor.Origin().SetSource(
        std::make_unique<ContainerSource>(Path("toy.cob"), "cob2:0:remove", "rtar 2 1 4,kill targ"));
    editor.SetContent("kill targ", true);
    SaveFailure failure;
    ASSERT_TRUE(editor.Save(failure)) << failure.text;
    EXPECT_FALSE(editor.IsModified());
    EXPECT_THAT(home.Read("toy.cob"), testing::HasSubstr("kill targ"));
    EXPECT_THAT(app.savedFiles, testing::IsEmpty()) << "who shows the whole file has to hear of the change";
}

TEST_F(SaveQuestionTest, AnotherVersionInTheObjectFileIsntReplacedAtOnce)
{
    home.Write("toy.cob", kCob2);
    editor.Origin().SetSource(std::make_unique<ContainerSource>(Path("toy.cob"), "cob2:0:remove", "stop"));
    SaveFailure failure;
    for (const char* text : {"outv 1", "outv 2"}) { // What the editor has saved itself is no news.
        editor.SetContent(text, true);
        const bool isFirst = home.Read("toy.cob") == kCob2;
        EXPECT_EQ(editor.Save(failure), !isFirst);
        EXPECT_EQ(editor.IsModified(), isFirst);
        EXPECT_TRUE(editor.Save(failure)) << failure.text;
        EXPECT_THAT(home.Read("toy.cob"), testing::HasSubstr(text));
    }
}

TEST_F(SaveQuestionTest, AScriptThatWasOnlyReadStaysAsItIsInItsFile)
{
    home.Write("toy.agent", "PRAY");
    editor.Origin().SetSource(std::make_unique<ContainerSource>(Path("toy.agent"), "0", ""));
    editor.SetContent("stop", false);
    SaveFailure failure;
    EXPECT_TRUE(editor.Save(failure)) << failure.text;
    editor.GetTextControl().AddText(" ");
    EXPECT_FALSE(editor.Save(failure));
}

TEST_F(SaveQuestionTest, ANewFileDoesNotWaitForTheNetworksOfOthers)
{
    CreateNewEditor(app, "toy", true)
        ->Origin()
        .SetSource(std::make_unique<ContainerSource>("/gone/toy.agent", "0", ""));
    wxString error;
    EXPECT_TRUE(editor.SaveToFile(Path("bell.cos"), error)) << error;
    EXPECT_EQ(GoneNetwork::looks, 0);
}

TEST_F(SaveQuestionTest, AScriptThatBecomesAFileIsForTheGameOfTheWindow)
{
    editor.Origin().SetGame(GameVersion::Creatures1);
    wxString error;
    ASSERT_TRUE(editor.SaveAsOwnFile(Path("bell.cos"), error)) << error;
    EXPECT_TRUE(editor.Origin().IsFor(GameVersion::Creatures3)) << "as when the file is opened";
}

TEST_F(SaveQuestionTest, ANewScriptGoesWhereSavingPutsIt)
{
    bool isTaken = false;
    app.GetServices().GetScriptoriumSourceKind = [] { return ScriptSourceKind::BootstrapFolder; };
    app.GetServices().SaveNewBootstrapScriptFromEditor = [&](CaosEditorPanel& script) {
        script.SetModified(!isTaken);
        return true;
    };
    editor.GetTextControl().AddText("scrp 1 2 3 4");
    const DialogAnswers answers({wxID_YES, wxID_YES});
    EXPECT_FALSE(editor.PromptSaveIfModified()) << "The user hasn't chosen a file";
    isTaken = true;
    EXPECT_TRUE(editor.PromptSaveIfModified());
}

TEST_F(SaveQuestionTest, ACancelledChoiceOfAFileKeepsAnUntitledScriptOpen)
{
    editor.GetTextControl().AddText("stop");
    const DialogAnswers answers({wxID_YES, wxID_CANCEL});
    EXPECT_FALSE(editor.PromptSaveIfModified());
    EXPECT_TRUE(editor.IsModified());
}

} // namespace
