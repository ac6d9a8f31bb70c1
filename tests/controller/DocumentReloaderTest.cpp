#include "controller/DocumentReloader.h"

#include "core/FileUtil.h"
#include "editor/ScriptEditors.h"
#include "formats/SampleCobs.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"
#include "support/SampleDocument.h"

#include <gmock/gmock.h>
#include <wx/stc/stc.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DocumentReloaderTest : public testing::Test
{
protected:
    wxString Write(const char* name, const std::string& bytes) const
    {
        return FileUtil::FromNativePath(home.Write(name, bytes));
    }

    /// Makes it the editor of a script of an object file.
    void SetToyScript(const char* key)
    {
        editor.Origin().SetSource(std::make_unique<ContainerSource>(Write("toy.cob", kCob2), key, ""));
    }

    const PrivateHome home;
    EditorAppFrame app;
    DocumentReloader reloader{app};
    CaosEditorPanel& editor = *CreateNewEditor(app, "bell.cos", true);
};

TEST_F(DocumentReloaderTest, DiscardsChangesOnlyOnAnExplicitYes)
{
    editor.Origin().SetSource(std::make_unique<FileSource>(Write("bell.cos", "outs \"caf\xe9\"\n")));
    editor.SetContent("mine", true);
    {
        const DialogAnswers answers({wxID_CANCEL, wxID_NO});
        reloader.ReloadActive();
        reloader.ReloadActive();
        EXPECT_EQ(answers.texts[0], "Reload: 'bell.cos' has unsaved changes. Reload from " + editor.GetFilePath() +
                                        " and discard changes?");
        EXPECT_FALSE(answers.isYesDefault);
        EXPECT_EQ(editor.GetText(), "mine");
    }
    {
        const DialogAnswers answers({wxID_YES});
        reloader.ReloadActive();
    }
    EXPECT_EQ(editor.GetText(), wxString::FromUTF8("outs \"caf\u00e9\"\n"));
    EXPECT_FALSE(editor.IsModified());
    editor.GetTextControl().Undo();
    EXPECT_EQ(editor.GetText(), "mine");
}

TEST_F(DocumentReloaderTest, ReloadsNothingButTheDocumentThatItAskedAbout)
{
    editor.Origin().SetSource(std::make_unique<FileSource>(Write("bell.cos", "theirs")));
    editor.SetContent("mine", true);
    DialogAnswers answers({wxID_YES});
    answers.onDialog = [this] { CreateNewEditor(app, "other", true); };
    reloader.ReloadActive();
    EXPECT_EQ(editor.GetText(), "mine");
}

TEST_F(DocumentReloaderTest, AFailureChangesNothing)
{
    editor.SetContent("mine", true);
    reloader.Reload(editor);
    editor.Origin().SetSource(std::make_unique<FileSource>("/no/such.cos"));
    reloader.Reload(editor);
    SetToyScript("cob2:0:event:7");
    reloader.Reload(editor);
    editor.Origin().SetSource(std::make_unique<ContainerSource>(Write("broken.cob", "cob2agnt"), "cob2:0:remove", ""));
    reloader.Reload(editor);
    EXPECT_THAT(app.errors,
                ElementsAre("There's no source to reload for this tab.", "Failed to open: /no/such.cos",
                            "Reload failed: script 'cob2:0:event:7' no longer present in '" +
                                FileUtil::FromNativePath(home.Path() / "toy.cob") + "'.",
                            testing::Truly([](const wxString& text) { return text.StartsWith("Reload failed: "); })));
    EXPECT_EQ(editor.GetText(), "mine");
    EXPECT_TRUE(editor.IsModified());
}

TEST_F(DocumentReloaderTest, ReadsAScriptOfAnObjectFileAgain)
{
    SetToyScript("cob2:0:remove");
    reloader.Reload(editor);
    EXPECT_THAT(app.errors, IsEmpty());
    EXPECT_EQ(editor.GetText(), "rtar 2 1 4\nkill targ");
}

TEST_F(DocumentReloaderTest, TheEditorsOfADocumentStayOpenUntilItIsRead)
{
    SampleDocument document(app.frame);
    document.isReadable = false;
    {
        const DialogAnswers answers({wxID_OK});
        reloader.Reload(document);
        EXPECT_THAT(answers.texts, ElementsAre("Reload Failed: damaged"));
    }
    EXPECT_TRUE(document.hasEditors);
    document.isReadable = true;
    reloader.Reload(document);
    EXPECT_FALSE(document.hasEditors);
}

} // namespace
