#include "controller/DocumentReloader.h"

#include "core/FileUtil.h"
#include "formats/SampleCobs.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"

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
        editor.Origin() = ScriptOrigin();
        editor.Origin().containerPath = Write("toy.cob", kCob2);
        editor.Origin().containerScriptName = key;
    }

    const PrivateHome home;
    EditorAppFrame app;
    DocumentReloader reloader{app};
    CaosEditorPanel& editor = *app.CreateNewEditor("bell.cos", true);
};

TEST_F(DocumentReloaderTest, DiscardsChangesOnlyOnAnExplicitYes)
{
    editor.Origin().filePath = Write("bell.cos", "outs \"caf\xe9\"\n");
    editor.SetContent("mine", true);
    {
        const DialogAnswers answers({wxID_CANCEL, wxID_NO});
        reloader.ReloadActive();
        reloader.ReloadActive();
        EXPECT_EQ(answers.texts[0], "Reload: 'bell.cos' has unsaved changes. Reload from " + editor.GetFilePath() +
                                        " and discard changes?");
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

TEST_F(DocumentReloaderTest, AFailureChangesNothing)
{
    editor.SetContent("mine", true);
    reloader.Reload(editor);
    editor.Origin().filePath = "/no/such.cos";
    reloader.Reload(editor);
    SetToyScript("cob2:0:event:7");
    reloader.Reload(editor);
    editor.Origin().containerPath = Write("broken.cob", "cob2agnt");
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

/// A document with editors for its parts.
class Document : public DocumentPanel
{
public:
    explicit Document(wxWindow* parent) : DocumentPanel(parent) {}

    wxString GetCaption() const override { return "toy.cob"; }
    wxString GetFilePath() const override { return "/toy.cob"; }
    bool Reload(wxString& error) override
    {
        error = "damaged";
        return isReadable;
    }
    bool NeedsSaving() const override { return false; }
    void SetModified(bool) override {}
    bool PromptSaveIfModified() override { return true; }
    void CloseDependentEditors() override { hasEditors = false; }
    void ApplyTheme(const ThemeColors&) override {}

    bool isReadable = false;
    bool hasEditors = true;
};

TEST_F(DocumentReloaderTest, TheEditorsOfADocumentStayOpenUntilItIsRead)
{
    Document document(app.frame);
    reloader.Reload(document);
    EXPECT_THAT(app.errors, ElementsAre("damaged"));
    EXPECT_TRUE(document.hasEditors);
    document.isReadable = true;
    reloader.Reload(document);
    EXPECT_FALSE(document.hasEditors);
}

} // namespace
