#include "core/AutoRecovery.h"

#include "core/FileUtil.h"
#include "editor/ScriptEditors.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"
#include "ui/DocumentAutosave.h"
#include "ui/RecoveryOffer.h"

#include <gmock/gmock.h>
#include <wx/stc/stc.h>

#include <csignal>

using AutoRecovery::RecoveryInfo;
using testing::SizeIs;

namespace {

class UntitledRecoveryTest : public testing::Test
{
protected:
    UntitledRecoveryTest()
    {
        // A killed process must share the folder with this one, so it isn't in a home of the test's own.
        for (const RecoveryInfo& info : AutoRecovery::FindUntitledRecoveries())
            AutoRecovery::Cleanup(info.basePath);
        CreateNewEditor(app, "Untitled 1", true);
    }

    static std::size_t CountCopies() { return AutoRecovery::FindUntitledRecoveries().size(); }
    static bool SaveText(const wxString& base, std::string_view text)
    {
        return AutoRecovery::SaveCobBytes(base, FileUtil::AsBytes(text), wxString(), "Untitled 1", wxString());
    }
    void Type(const char* text) { GetActiveEditor(app)->GetTextControl().AddText(text); }

    EditorAppFrame app;
};

TEST_F(UntitledRecoveryTest, TextOfAKilledProgramIsOfferedUntilItIsSavedOrDeclined)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            Type("outs \"bell\"");
            WaitUntil([] { return CountCopies() == 1; });
            raise(SIGKILL);
        },
        testing::KilledBySignal(SIGKILL), "");
    ASSERT_EQ(CountCopies(), 1U);

    {
        DialogAnswers answers({wxID_CANCEL});
        AutoRecovery::CheckUntitledRecovery(app);
        EXPECT_TRUE(answers.texts[0].StartsWith("Recover Unsaved Document: Recover \"Untitled 1\" from the backup"));
    }
    EXPECT_EQ(app.documents.size(), 1U);
    EXPECT_EQ(CountCopies(), 1U);

    {
        const DialogAnswers answers({wxID_YES});
        AutoRecovery::CheckUntitledRecovery(app);
    }
    ASSERT_EQ(app.documents.size(), 2U);
    EXPECT_EQ(GetActiveEditor(app)->GetText(), "outs \"bell\"");
    EXPECT_TRUE(GetActiveEditor(app)->IsModified());
    EXPECT_EQ(CountCopies(), 1U);

    const TemporaryFolder folder;
    wxString error;
    ASSERT_TRUE(GetActiveEditor(app)->SaveToFile((folder.Path() / "bell.cos").string(), error)) << error;
    EXPECT_EQ(CountCopies(), 0U);
}

TEST_F(UntitledRecoveryTest, SteadyTypingIsKeptToo)
{
    EXPECT_TRUE(WaitUntil(
        [this] {
            Type("outv 1\n");
            return CountCopies() == 1;
        },
        std::chrono::minutes(2)));
}

TEST_F(UntitledRecoveryTest, ACopyThatFoundNoRoomIsWrittenLater)
{
    Type("outv 1\n");
    {
        const FullDisk disk(0);
        DocumentAutosave::WriteAll();
    }
    EXPECT_EQ(CountCopies(), 0U);
    EXPECT_TRUE(WaitUntil([] { return CountCopies() == 1; }));
}

TEST_F(UntitledRecoveryTest, TheCopyGoesWhenItsChangesAreUndone)
{
    Type("outv 1");
    DocumentAutosave::WriteAll();
    EXPECT_EQ(CountCopies(), 1U);
    GetActiveEditor(app)->GetTextControl().Undo();
    ASSERT_FALSE(GetActiveEditor(app)->IsModified());
    DocumentAutosave::WriteAll();
    EXPECT_EQ(CountCopies(), 0U);
}

TEST_F(UntitledRecoveryTest, TheCopyGoesWithAnEditorWhoseChangesWereDeclined)
{
    Type("outs \"bell\"");
    const wxString base = AutoRecovery::GetUntitledAutoSavePath(0);
    ASSERT_TRUE(SaveText(base, "outs"));
    GetActiveEditor(app)->Autosave().Adopt(AutoRecovery::FindUntitledRecoveries().at(0));
    {
        const DialogAnswers answers({wxID_NO});
        EXPECT_TRUE(GetActiveEditor(app)->PromptSaveIfModified());
    }
    EXPECT_EQ(CountCopies(), 1U) << "The editor may stay open yet";
    RemoveEditor(app, GetActiveEditor(app));
    EXPECT_EQ(CountCopies(), 0U);
}

TEST_F(UntitledRecoveryTest, ChangesThatNobodyDecidedOnOutliveTheirEditor)
{
    Type("outs \"bell\"");
    RemoveEditor(app, GetActiveEditor(app));
    ASSERT_EQ(CountCopies(), 1U);
    const DialogAnswers answers({wxID_NO});
    AutoRecovery::CheckUntitledRecovery(app);
    EXPECT_EQ(CountCopies(), 0U);
}

TEST_F(UntitledRecoveryTest, ACopyThatCannotBeReadStays)
{
    const wxString base = AutoRecovery::GetUntitledAutoSavePath(7);
    ASSERT_TRUE(SaveText(base, "text"));
    const std::filesystem::path file = FileUtil::ToNativePath(base + ".autosave");
    const std::filesystem::path elsewhere = file.string() + ".away";
    DialogAnswers answers({wxID_YES});
    answers.onDialog = [&] { std::filesystem::rename(file, elsewhere); };
    AutoRecovery::CheckUntitledRecovery(app);
    EXPECT_THAT(app.errors, SizeIs(1));
    EXPECT_EQ(app.documents.size(), 1U);

    std::filesystem::rename(elsewhere, file);
    EXPECT_EQ(CountCopies(), 1U);
    AutoRecovery::Cleanup(base);
}

} // namespace
