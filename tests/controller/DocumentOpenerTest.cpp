#include "controller/DocumentOpener.h"

#include "core/AutoRecovery.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "editor/ScriptEditors.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"
#include "support/SampleDocument.h"

#include <gmock/gmock.h>
#include <wx/filename.h>
#include <wx/stc/stc.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

/// Stands in for agents.
const DocumentKind kAgents = [] {
    static constexpr std::string_view kExtensions[] = {"pray"};
    DocumentKind kind = SampleDocument::kKind;
    kind.extensions = kExtensions;
    kind.recovery = {.prefix = "agent_", .title = "Recover Unsaved Agent"};
    return kind;
}();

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
        EXPECT_TRUE(AutoRecovery::SaveCobBytes(base, FileUtil::AsBytes("unsaved"), path, "bell.cos", wxString()));
        return path;
    }

    const PrivateHome home;
    Preferences preferences;
    EditorAppFrame app;
    DocumentOpener opener{app};
};

TEST_F(DocumentOpenerTest, TheExtensionTellsTheKind)
{
    app.parts.documentKinds.push_back(&SampleDocument::kKind);
    opener.Open(Write("BELL.COS", "stop"));
    opener.Open(Write("readme", "stop"));
    EXPECT_THAT(GetEditors(app), SizeIs(2));
    opener.Open(Write("x.cos.RCB", "toy"));
    ASSERT_THAT(GetDocuments<SampleDocument>(app), SizeIs(1));
    EXPECT_EQ(app.activeDocument->GetFilePath(), FileUtil::FromNativePath(home.Path() / "x.cos.RCB"));
}

TEST_F(DocumentOpenerTest, TheTextThatAnAgentIsMadeFromOpensAsAText)
{
    app.parts.documentKinds.push_back(&kAgents);
    const std::string text = "\"en-GB\"\ngroup AGNT \"Toy\"\n\t\"Agent Type\" 0\n";

    opener.Open(Write("agent.pray", "PRAYAGNT"));
    EXPECT_THAT(GetEditors(app), IsEmpty());
    opener.Open(Write("toy.PRAY", text));
    opener.Open(Write("new.pray", ""));
    ASSERT_THAT(GetEditors(app), SizeIs(2));
    CaosEditorPanel& toy = *GetEditors(app)[0];
    EXPECT_EQ(toy.GetTextBytes(), text);
    wxString error;
    EXPECT_TRUE(toy.Reload(error)) << error;
    EXPECT_EQ(toy.GetTextBytes(), text);
    EXPECT_THAT(toy.GetErrors(), IsEmpty()) << "It isn't CAOS.";
}

TEST_F(DocumentOpenerTest, TextsKeepTheBytesThatNobodyChanged)
{
    const std::pair<const char*, std::string> files[] = {
        {"lines.catalogue", "TAG \"Toy\"\n\t\"doif \xE9\"\n"},
        {"pairs.ps", "group AGNT \"Toy\"\r\n\"Agent Type\" 0"},
        {"capitals.Catalogue", "\t a\r\n"},
        {"marked.ps", "\xEF\xBB\xBF\"caf\xC3\xA9 \xE2\x98\x85\"\r\n"},
    };
    for (const auto& [name, bytes] : files) {
        opener.Open(Write(name, bytes));
        CaosEditorPanel& editor = *GetActiveEditor(app);
        EXPECT_THAT(editor.GetErrors(), IsEmpty()) << name;
        editor.GetTextControl().AppendText("x");
        SaveFailure failure;
        EXPECT_TRUE(editor.Save(failure)) << failure.text;
        EXPECT_EQ(home.Read(name), bytes + "x");

        const std::string newName = std::string("new ") + name;
        wxString error;
        EXPECT_TRUE(editor.SaveAsOwnFile(FileUtil::FromNativePath(home.Path() / newName), error)) << error;
        EXPECT_EQ(home.Read(newName), bytes + "x");
    }
}

TEST_F(DocumentOpenerTest, UnsavedChangesComeBackInTheEditorThatTheyWereMadeIn)
{
    app.parts.documentKinds.push_back(&kAgents);
    const wxString path = Write("toy.pray", "");
    const wxString base = AutoRecovery::GetNamedAutoSavePath(path);
    ASSERT_TRUE(AutoRecovery::SaveCobBytes(base, FileUtil::AsBytes("unsaved"), path, "toy.pray", wxString()));
    wxRemoveFile(path);
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    ASSERT_THAT(GetEditors(app), SizeIs(1));
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "unsaved");
}

TEST_F(DocumentOpenerTest, AnAgentOpensAsOneAfterTheTextOfItsNameWasDeclined)
{
    app.parts.documentKinds.push_back(&kAgents);
    const wxString path = Write("toy.pray", "PRAYAGNT");
    const wxString base = AutoRecovery::GetNamedAutoSavePath(path);
    ASSERT_TRUE(AutoRecovery::SaveCobBytes(base, FileUtil::AsBytes("unsaved"), path, "toy.pray", wxString()));
    const DialogAnswers answers({wxID_NO});
    opener.Open(path);
    EXPECT_THAT(app.documents, SizeIs(1));
    EXPECT_THAT(GetEditors(app), IsEmpty());
}

TEST_F(DocumentOpenerTest, OpensAFileOnceUnderItsFullPath)
{
    const wxString path = Write("bell.cos", "outs \"caf\xe9\"\r\n");
    opener.Open(wxFileName(path).GetPath() + "/folder/.././bell.cos");
    opener.Open("~/bell.cos");
    ASSERT_THAT(app.documents, SizeIs(1));
    EXPECT_EQ(GetActiveEditor(app)->GetText(), wxString::FromUTF8("outs \"café\"\n"));
    EXPECT_EQ(GetActiveEditor(app)->GetFilePath(), path);
    EXPECT_EQ(GetActiveEditor(app)->GetTitle(), "bell.cos");
    EXPECT_FALSE(GetActiveEditor(app)->IsModified());
    EXPECT_THAT(preferences.recentFiles, ElementsAre(path));
}

TEST_F(DocumentOpenerTest, WritesTheIndentationAsTheSettingsSayWithoutAChange)
{
    opener.Open(Write("bell.cos", "reps 2\r\n\tinst\r\nrepe"));
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "reps 2\n    inst\nrepe");
    EXPECT_FALSE(GetActiveEditor(app)->IsModified());
    EXPECT_FALSE(GetActiveEditor(app)->GetTextControl().CanUndo());
}

TEST_F(DocumentOpenerTest, ReportsWhatItCannotOpenAndForgetsIt)
{
    opener.Open("/no/such.cos");
    const wxString huge = Write("huge.cos", "");
    std::filesystem::resize_file(huge.utf8_string(), 1 << 30);
    opener.Open(huge);
    EXPECT_THAT(app.errors, ElementsAre("Failed to open: /no/such.cos",
                                        "Failed to open: " + huge + ": The file is larger than 16 MB"));
    EXPECT_THAT(app.documents, IsEmpty());
    EXPECT_THAT(preferences.recentFiles, IsEmpty());
}

TEST_F(DocumentOpenerTest, ManyFilesSaveTheSettingsOnce)
{
    for (const char* name : {"a.cos", "b.cos"})
        opener.Open(Write(name, ""));
    EXPECT_FALSE(wxFileExists(Preferences::GetConfigPath()));
    EXPECT_TRUE(WaitUntil([] { return wxFileExists(Preferences::GetConfigPath()); }));
    Preferences saved;
    saved.Load();
    EXPECT_THAT(saved.recentFiles, SizeIs(2));
}

TEST_F(DocumentOpenerTest, OffersUnsavedChangesUntilTheyAreSaved)
{
    const wxString path = WriteWithCopy();
    {
        const DialogAnswers answers({wxID_CANCEL});
        opener.Open(path);
    }
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
    RemoveEditor(app, GetActiveEditor(app));

    {
        DialogAnswers answers({wxID_YES});
        opener.Open(path);
        EXPECT_TRUE(answers.texts[0].StartsWith(
            "Recover Unsaved Changes: Recover the unsaved changes to \"bell.cos\" from the backup made on "));
        EXPECT_TRUE(answers.texts[0].EndsWith("\"No\" deletes the backup."));
    }
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "unsaved");
    EXPECT_TRUE(GetActiveEditor(app)->IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(1));

    SaveFailure failure;
    ASSERT_TRUE(GetActiveEditor(app)->Save(failure)) << failure.text;
    EXPECT_EQ(home.Read("bell.cos"), "unsaved");
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), IsEmpty());
}

TEST_F(DocumentOpenerTest, AFileThatComesAgainDuringTheQuestionIsOpenedOnce)
{
    const wxString path = WriteWithCopy();
    DialogAnswers answers({wxID_CANCEL, wxID_CANCEL});
    answers.onDialog = [&] {
        if (answers.texts.size() == 1)
            opener.Open(path);
    };
    opener.Open(path);
    EXPECT_THAT(app.documents, SizeIs(1));
}

TEST_F(DocumentOpenerTest, UndoingARecoveryLeadsBackToTheSavedText)
{
    const wxString path = WriteWithCopy();
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    GetActiveEditor(app)->GetTextControl().Undo();
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
    EXPECT_FALSE(GetActiveEditor(app)->IsModified());
}

TEST_F(DocumentOpenerTest, DeclinedChangesAreDeleted)
{
    const wxString path = WriteWithCopy();
    const DialogAnswers answers({wxID_NO});
    opener.Open(path);
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
    EXPECT_FALSE(GetActiveEditor(app)->IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), IsEmpty());
}

TEST_F(DocumentOpenerTest, LeavesACopyThatAnotherProgramHasPutInThePlaceOfTheOfferedOne)
{
    for (const int answer : {wxID_NO, wxID_YES}) {
        const wxString path = WriteWithCopy();
        const AutoRecovery::RecoveryInfo copy = AutoRecovery::FindNamedRecoveries(path).at(0);
        const std::filesystem::path description = FileUtil::ToNativePath(copy.basePath + ".autosave.meta");
        const std::string own = copy.session.utf8_string();
        DialogAnswers answers({answer});
        answers.onDialog = [&] {
            std::string text = home.Read(description);
            home.Write(description, text.replace(text.find(own), own.size(), "9-9_"));
        };
        opener.Open(path);
        EXPECT_THAT(home.Read(description), testing::HasSubstr("9-9_")) << answer;
        EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
        GetActiveEditor(app)->SetModified(false);
        RemoveEditor(app, GetActiveEditor(app));
        AutoRecovery::Cleanup(copy.basePath);
    }
}

TEST_F(DocumentOpenerTest, RecoversChangesToAFileThatIsGone)
{
    const wxString path = WriteWithCopy();
    wxRemoveFile(path);
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    ASSERT_THAT(app.documents, SizeIs(1));
    GetActiveEditor(app)->GetTextControl().Undo();
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "unsaved");
    EXPECT_TRUE(GetActiveEditor(app)->IsModified());
}

TEST_F(DocumentOpenerTest, AsksBeforeItSavesOverAFileThatItCouldNotRead)
{
    const wxString path = WriteWithCopy();
    std::filesystem::resize_file(path.utf8_string(), 1 << 30);
    const DialogAnswers answers({wxID_YES});
    opener.Open(path);
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "unsaved");
    EXPECT_THAT(app.unreadFiles, ElementsAre(path));
}

TEST_F(DocumentOpenerTest, NoticesWhatChangesWhileAFileIsRead)
{
    const bool isRead = ReadWatched(app, "bell.cos", [this] {
        EXPECT_THAT(app.savedFiles, ElementsAre("bell.cos"));
        return true;
    });
    EXPECT_TRUE(isRead);
    EXPECT_THAT(app.unreadFiles, IsEmpty());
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
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
    EXPECT_THAT(app.errors, SizeIs(1));
    wxRenameFile(copy + "-away", copy);

    GetActiveEditor(app)->GetTextControl().AddText("more ");
    RemoveEditor(app, GetActiveEditor(app));
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(2));
}

TEST_F(DocumentOpenerTest, WithRecoverySwitchedOffNothingIsOfferedOrDeleted)
{
    const wxString path = WriteWithCopy();
    preferences.autoRecovery = false;
    const DialogAnswers answers;
    opener.Open(path);
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "saved");
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(path), SizeIs(1));
}

} // namespace
