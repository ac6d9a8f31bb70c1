#include "controller/DocumentSaver.h"

#include "core/FileUtil.h"
#include "editor/ScriptEditors.h"
#include "editor/ScriptOwner.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/FileChoice.h"
#include "support/PrivateHome.h"
#include "support/SampleDocument.h"

#include <gmock/gmock.h>
#include <wx/stc/stc.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

/// A document that takes scripts until it is told that theirs is gone.
class Document : public ScriptOwner
{
public:
    bool TakeScript(CaosEditorPanel&, const wxString& text, wxString& error) override
    {
        error = "This script is no longer in the document.";
        if (hasScript)
            script = text;
        return hasScript;
    }
    void NotifyDependentClosed(CaosEditorPanel&) override { ++closed; }
    wxString GetOwnerPath() const override { return wxString(); }

    bool hasScript = true;
    wxString script;
    int closed = 0;
};

class DocumentSaverTest : public testing::Test
{
protected:
    CaosEditorPanel& Add(const wxString& title, const wxString& path)
    {
        CaosEditorPanel& editor = *CreateNewEditor(app, title, true);
        if (!path.empty())
            editor.Origin().SetSource(std::make_unique<FileSource>(path));
        editor.GetTextControl().AddText("outs \"a\"\n");
        return editor;
    }
    wxString Path(const char* name) const { return FileUtil::FromNativePath(home.Path() / name); }

    const PrivateHome home;
    EditorAppFrame app;
    DocumentSaver saver{app};
};

TEST_F(DocumentSaverTest, SavesWhatHasAPlaceAndGoesOnAfterAFailure)
{
    const CaosEditorPanel& first = Add("a", Path("a.cos"));
    const CaosEditorPanel& untitled = Add("Untitled 1", wxString());
    Add("Untitled 2", wxString());
    CreateNewEditor(app, "Empty", true);
    const CaosEditorPanel& lost = Add("b", "/no/such/b.cos");
    const CaosEditorPanel& last = Add("c", Path("c.cos"));
    DialogAnswers answers({wxID_OK});
    saver.OnFileSaveAll();
    EXPECT_TRUE(answers.texts[0].StartsWith("Save Failed: Failed to save file:\n/no/such/b.cos\n\n"));
    EXPECT_EQ(home.Read("a.cos"), "outs \"a\"\r\n");
    EXPECT_EQ(home.Read("c.cos"), "outs \"a\"\r\n");
    EXPECT_FALSE(first.IsModified());
    EXPECT_TRUE(untitled.IsModified());
    EXPECT_THAT(app.errors, ElementsAre("Save All left out what has no file yet:\nUntitled 1\nUntitled 2"));
    EXPECT_TRUE(lost.IsModified());
    EXPECT_FALSE(last.IsModified());
}

TEST_F(DocumentSaverTest, AScriptGoesBackIntoItsDocument)
{
    Document document;
    CaosEditorPanel& editor = Add("script", wxString());
    editor.Origin().SetSource(std::make_unique<DocumentSource>(document));
    saver.OnFileSave();
    EXPECT_EQ(document.script, "outs \"a\"\n");
    EXPECT_FALSE(editor.IsModified());

    document.hasScript = false;
    editor.GetTextControl().AddText("more");
    const DialogAnswers answers({wxID_OK});
    saver.OnFileSave();
    EXPECT_THAT(answers.texts, ElementsAre("Save Failed: script: This script is no longer in the document."));
    EXPECT_TRUE(editor.IsModified());
}

TEST_F(DocumentSaverTest, SavingUnderANameMakesAScriptAFileOfItsOwn)
{
    Document document;
    CaosEditorPanel& editor = Add("script", wxString());
    editor.Origin().SetSource(std::make_unique<DocumentSource>(document));
    wxString error;
    EXPECT_TRUE(editor.SaveAsOwnFile(Path("own.cos"), error)) << error;
    EXPECT_EQ(home.Read("own.cos"), "outs \"a\"\r\n");
    EXPECT_EQ(document.closed, 1);
    EXPECT_EQ(editor.GetTitle(), "own.cos");

    EXPECT_FALSE(editor.SaveAsOwnFile("/no/such/own.cos", error));
    EXPECT_EQ(editor.GetFilePath(), Path("own.cos"));
    EXPECT_EQ(editor.GetTitle(), "own.cos");
}

TEST_F(DocumentSaverTest, AScriptThatIsSavedUnderTheNameOfATextBecomesOne)
{
    CaosEditorPanel& editor = *CreateNewEditor(app, "new", true);
    editor.SetContent("*#Name = 1\n*#CLASS 2 15 9 - Bell\nblah\n", false);
    ASSERT_FALSE(editor.GetTextControl().GetLineVisible(1));
    ASSERT_THAT(editor.GetErrors(), Not(IsEmpty()));
    wxString error;
    EXPECT_TRUE(editor.SaveAsOwnFile(Path("new.ps"), error)) << error;
    EXPECT_TRUE(editor.IsPlainText());
    EXPECT_THAT(editor.GetErrors(), IsEmpty());
    EXPECT_TRUE(editor.GetTextControl().GetLineVisible(1));
    EXPECT_THAT(home.Read("new.ps"), HasSubstr("blah\r\n"));
}

TEST_F(DocumentSaverTest, DoesNotOverwriteAFileThatIsOpenInAnotherTab)
{
    CaosEditorPanel& other = Add("other", home.Write("other.cos", "kept").string());
    wxString error;
    EXPECT_FALSE(Add("new", wxString()).SaveAsOwnFile(other.GetFilePath(), error));
    EXPECT_EQ(home.Read("other.cos"), "kept");
}

TEST_F(DocumentSaverTest, ClosingAllStopsWhereTheUserCancels)
{
    const CaosEditorPanel& first = Add("first", wxString());
    const CaosEditorPanel& second = Add("second", wxString());
    Add("third", wxString());
    const DialogAnswers answers({wxID_NO, wxID_CANCEL});
    saver.OnFileCloseAll();
    EXPECT_THAT(app.documents, ElementsAre(&first, &second));
}

TEST_F(DocumentSaverTest, ATextWhoseFileIsGoneIsNotClosedUnasked)
{
    CaosEditorPanel& editor = Add("a", Path("a.cos"));
    saver.OnFileSave();
    wxRemoveFile(Path("a.cos"));
    const DialogAnswers answers({wxID_CANCEL});
    EXPECT_FALSE(saver.Close(editor));
    EXPECT_EQ(answers.texts.size(), 1u);
}

TEST_F(DocumentSaverTest, SavesAllThatClosingTheWindowWouldLose)
{
    struct : SampleDocument
    {
        using SampleDocument::SampleDocument;
        bool NeedsSaving() const override { return saves == 0; }
    } document{app.frame};
    app.documents = {&document};
    saver.OnFileSaveAll();
    saver.OnFileSaveAll();
    EXPECT_EQ(document.saves, 1);
    app.documents.clear();
}

TEST_F(DocumentSaverTest, GoesKindByKindOverDocumentsThatAreAlike)
{
    app.parts.documentKinds.push_back(&SampleDocument::kKind);
    auto& damaged = *new SampleDocument(app.frame);
    auto& toy = *new SampleDocument(app.frame);
    auto& untitled = *new SampleDocument(app.frame);
    damaged.isWritable = false;
    untitled.path.clear();
    for (SampleDocument* document : {&damaged, &toy, &untitled}) {
        document->isModified = true;
        app.AddDocument(*document, true);
    }
    const CaosEditorPanel& script = Add("a", Path("a.cos"));
    {
        const DialogAnswers answers({wxID_OK});
        saver.OnFileSaveAll();
        EXPECT_THAT(answers.texts, ElementsAre("Save Failed: damaged"));
    }
    EXPECT_FALSE(script.IsModified() || toy.isModified);
    EXPECT_TRUE(damaged.isModified);
    EXPECT_EQ(untitled.saves, 0);

    app.ActivateDocument(untitled);
    saver.OnFileSave();
    EXPECT_EQ(untitled.path, "/chosen.cob");

    toy.mayClose = false;
    saver.OnFileCloseAll();
    EXPECT_THAT(app.documents, ElementsAre(&damaged, &toy)) << "scripts go first, then the last of the others";
    EXPECT_TRUE(toy.hasEditors);
}

TEST_F(DocumentSaverTest, ExportsAPageOrSaysThatItCannot)
{
    ASSERT_TRUE(app.syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax"));
    CaosEditorPanel& editor = Add("a < b", wxString());
    saver.ExportHtml(editor, Path("page.html"));
    const std::string page = home.Read("page.html");
    EXPECT_THAT(page, HasSubstr("<title>a &lt; b</title>"));
    EXPECT_THAT(page, HasSubstr(">outs</span>"));
    EXPECT_THAT(app.outputs, SizeIs(1));

    const DialogAnswers answers({wxID_OK});
    saver.ExportHtml(editor, "/no/such/page.html");
    EXPECT_THAT(answers.texts, ElementsAre("Export as HTML: Could not write the HTML file."));
    EXPECT_THAT(app.outputs, SizeIs(1));
}

TEST_F(DocumentSaverTest, ProposesAFileNameWithTheWholeTitle)
{
    Add("2 21 5 1 (Robot / Toy v1.2)", wxString());
    const FileChoice choice(Path("chosen.cos"));
    saver.OnFileExportHtml();
    EXPECT_EQ(choice.proposed, "2 21 5 1 (Robot _ Toy v1.2).html");
    saver.OnFileSaveAs();
    EXPECT_EQ(choice.proposed, "2 21 5 1 (Robot _ Toy v1.2).cos");
    saver.OnFileSaveAs();
    EXPECT_EQ(choice.proposed, "chosen.cos");
}

} // namespace
