#include "controller/DocumentOpener.h"

#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "editor/AutoRecovery.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <wx/filename.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class DocumentOpenerTest : public testing::Test
{
protected:
    DocumentOpenerTest() { Preferences::SetCurrent(&preferences); }
    ~DocumentOpenerTest() override { Preferences::SetCurrent(nullptr); }

    wxString Write(const std::string& name, std::string_view bytes) const
    {
        return FileUtil::FromNativePath(home.Write(name, bytes));
    }

    /// A file whose unsaved changes a crash left behind.
    wxString WriteWithCopy() const
    {
        const wxString path = Write("bell.cos", "saved");
        const wxString base = AutoRecovery::GetNamedAutoSavePath(path);
        EXPECT_TRUE(AutoRecovery::SaveText(base, "unsaved", path, "bell.cos"));
        return path;
    }

    const PrivateHome home;
    Preferences preferences;
    EditorAppFrame app;
    DocumentOpener opener{app};
};

TEST(DocumentKindTest, GoesByTheExtension)
{
    EXPECT_EQ(GetDocumentKind("/a/BELL.COS"), DocumentKind::Script);
    EXPECT_EQ(GetDocumentKind("/a.cob/readme"), DocumentKind::Script);
    EXPECT_EQ(GetDocumentKind("/a/x.RCB"), DocumentKind::Cob);
    EXPECT_EQ(GetDocumentKind("/a/x.cos.PRAY"), DocumentKind::Agent);
    EXPECT_EQ(GetDocumentKind("/a/x.frag"), DocumentKind::Shader);
    EXPECT_EQ(GetDocumentKind("/a/x.c2ob"), DocumentKind::C2Object);
    EXPECT_EQ(GetDocumentKind("/a/x.patch"), DocumentKind::Patch);
}

TEST_F(DocumentOpenerTest, OpensAFileOnceUnderItsFullPath)
{
    const wxString path = Write("bell.cos", "outs \"caf\xe9\"\r\n");
    opener.Open(wxFileName(path).GetPath() + "/folder/.././bell.cos");
    opener.Open("~/bell.cos");
    ASSERT_THAT(app.editors, SizeIs(1));
    EXPECT_EQ(app.activeEditor->GetText(), wxString::FromUTF8("outs \"café\"\r\n"));
    EXPECT_EQ(app.activeEditor->GetFilePath(), path);
    EXPECT_EQ(app.activeEditor->GetTitle(), "bell.cos");
    EXPECT_FALSE(app.activeEditor->IsModified());
    EXPECT_THAT(preferences.recentFiles, ElementsAre(path));
}

TEST_F(DocumentOpenerTest, WritesTheIndentationAsTheSettingsSayWithoutAChange)
{
    opener.Open(Write("bell.cos", "reps 2\r\n\tinst\r\nrepe"));
    EXPECT_EQ(app.activeEditor->GetText(), "reps 2\r\n    inst\r\nrepe");
    EXPECT_FALSE(app.activeEditor->IsModified());
    EXPECT_FALSE(app.activeEditor->GetTextControl().CanUndo());
}

TEST_F(DocumentOpenerTest, ReportsWhatItCannotOpenAndForgetsIt)
{
    opener.Open("/no/such.cos");
    opener.Open("/no/such.agent");
    EXPECT_THAT(app.errors, ElementsAre("Failed to open: /no/such.cos", "Failed to create Agent editor"));
    EXPECT_THAT(app.editors, IsEmpty());
    EXPECT_THAT(preferences.recentFiles, IsEmpty());
}

TEST_F(DocumentOpenerTest, OffersUnsavedChangesUntilTheyAreSaved)
{
    const wxString path = WriteWithCopy();
    {
        const DialogAnswers answers({wxID_CANCEL});
        opener.Open(path);
    }
    EXPECT_EQ(app.activeEditor->GetText(), "saved");
    app.RemoveEditor(app.activeEditor);

    {
        DialogAnswers answers({wxID_YES});
        opener.Open(path);
        EXPECT_TRUE(answers.texts[0].StartsWith(
            "Recover Unsaved Changes: Recover the unsaved changes to \"bell.cos\" from the backup made on "));
    }
    EXPECT_EQ(app.activeEditor->GetText(), "unsaved");
    EXPECT_TRUE(app.activeEditor->IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(1));

    wxString error;
    ASSERT_TRUE(app.activeEditor->SaveToOrigin(error)) << error;
    EXPECT_EQ(home.Read("bell.cos"), "unsaved");
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), IsEmpty());
}

TEST_F(DocumentOpenerTest, UndoingARecoveryLeadsBackToTheSavedText)
{
    const wxString path = WriteWithCopy();
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    app.activeEditor->GetTextControl().Undo();
    EXPECT_EQ(app.activeEditor->GetText(), "saved");
    EXPECT_FALSE(app.activeEditor->IsModified());
}

TEST_F(DocumentOpenerTest, DeclinedChangesAreDeleted)
{
    const wxString path = WriteWithCopy();
    const DialogAnswers answers({wxID_NO});
    opener.Open(path);
    EXPECT_EQ(app.activeEditor->GetText(), "saved");
    EXPECT_FALSE(app.activeEditor->IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), IsEmpty());
}

TEST_F(DocumentOpenerTest, RecoversChangesToAFileThatIsGone)
{
    const wxString path = WriteWithCopy();
    wxRemoveFile(path);
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    ASSERT_THAT(app.editors, SizeIs(1));
    app.activeEditor->GetTextControl().Undo();
    EXPECT_EQ(app.activeEditor->GetText(), "unsaved");
    EXPECT_TRUE(app.activeEditor->IsModified());
}

TEST_F(DocumentOpenerTest, AnUnreadableCopyStaysWhileTheSavedFileIsEdited)
{
    const wxString path = WriteWithCopy();
    const wxString copy = AutoRecovery::FindNamedRecoveries(path)[0].basePath + ".autosave";
    {
        DialogAnswers answers({wxID_YES});
        answers.onDialog = [&] { wxRenameFile(copy, copy + "-away"); };
        opener.Open(path);
    }
    EXPECT_EQ(app.activeEditor->GetText(), "saved");
    EXPECT_THAT(app.errors, SizeIs(1));
    wxRenameFile(copy + "-away", copy);

    app.activeEditor->GetTextControl().AddText("more ");
    app.RemoveEditor(app.activeEditor);
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(2));
}

TEST_F(DocumentOpenerTest, WithRecoverySwitchedOffNothingIsOfferedOrDeleted)
{
    const wxString path = WriteWithCopy();
    preferences.autoRecovery = false;
    const DialogAnswers answers;
    opener.Open(path);
    EXPECT_EQ(app.activeEditor->GetText(), "saved");
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(1));
}

} // namespace
