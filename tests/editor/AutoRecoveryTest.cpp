#include "editor/AutoRecovery.h"

#include "core/FileUtil.h"
#include "editor/EditorAutosave.h"
#include "editor/ScriptEditors.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>

using AutoRecovery::RecoveryInfo;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class AutoRecoveryTest : public testing::Test
{
protected:
    static wxString Save(const wxString& path, const wxString& text)
    {
        const wxString base = AutoRecovery::GetNamedAutoSavePath(path);
        EXPECT_TRUE(AutoRecovery::SaveText(base, text.utf8_string(), path, "title"));
        return base;
    }

    /// The text of the only copy of a document.
    static wxString Read(const wxString& path)
    {
        const std::vector<RecoveryInfo> copies = AutoRecovery::FindNamedRecoveries(path);
        EXPECT_THAT(copies, SizeIs(1)) << path;
        wxString text;
        wxString error;
        EXPECT_TRUE(!copies.empty() && AutoRecovery::ReadText(copies.front(), text, error)) << error;
        return text;
    }

    const PrivateHome m_home;
};

TEST_F(AutoRecoveryTest, NamesCopiesAsEarlierVersionsDid)
{
    EXPECT_EQ(AutoRecovery::GetNamedAutoSavePath("/home/a b/nest.cos"),
              AutoRecovery::GetAutoSaveDir() + "/Velk__home_a b_nest.cos");
    EXPECT_TRUE(AutoRecovery::GetNamedCobAutoSavePath("/x:y.cob").EndsWith("/Velk_cob__x_y.cob"));
    EXPECT_TRUE(AutoRecovery::GetNamedAgentAutoSavePath("/x.agent").EndsWith("/Velk_agent__x.agent"));
    EXPECT_TRUE(AutoRecovery::GetUntitledAutoSavePath(3).EndsWith("/Velk_untitled_" +
                                                                  AutoRecovery::UntitledSessionToken() + "3"));
}

TEST_F(AutoRecoveryTest, KeepsTheCopiesOfDifferentDocumentsApart)
{
    wxString longPath = "/";
    for (int i = 0; i < 60; ++i)
        longPath += wxString::FromUTF8("дом/");
    const wxString paths[] = {"/a/b_c.cos", "/a/b/c.cos", longPath + "x.cos", longPath + "y.cos", "/a\nb.cos"};
    for (const wxString& path : paths)
        Save(path, "text of " + path);
    for (const wxString& path : paths)
        EXPECT_EQ(Read(path), "text of " + path);
}

TEST_F(AutoRecoveryTest, ANewCopyLeavesAnOlderOneThatWasNotDecidedOn)
{
    const wxString older = Save("/a.cos", "older");
    const wxString newer = Save("/a.cos", "newer");
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries("/a.cos"), SizeIs(2));
    AutoRecovery::Cleanup(newer);
    EXPECT_EQ(Read("/a.cos"), "older");
    AutoRecovery::Cleanup(older);
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries("/a.cos"), IsEmpty());
}

TEST_F(AutoRecoveryTest, FindsCopiesOfObjectsAndAgentsByTheirKind)
{
    const wxString base = AutoRecovery::GetUntitledAutoSavePath(1, "cob_");
    ASSERT_TRUE(AutoRecovery::SaveCobBytes(base, {}, wxString(), "Untitled COB", "C2"));
    const std::vector<RecoveryInfo> found = AutoRecovery::FindUntitledRecoveries("cob_");
    ASSERT_THAT(found, SizeIs(1));
    EXPECT_EQ(found[0].basePath, base);
    EXPECT_EQ(found[0].displayName, "Untitled COB");
    EXPECT_EQ(found[0].kind, "C2");
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries(), IsEmpty());
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries("agent_"), IsEmpty());
}

TEST_F(AutoRecoveryTest, IgnoresAndKeepsWhatIsNoWholeCopy)
{
    const wxString base = Save("/a.cos", "text");
    wxString error;
    ASSERT_TRUE(FileUtil::AtomicWrite(base + ".autosave.meta", FileUtil::AsBytes("/a.cos\ntitle\n"), error));
    RecoveryInfo info;
    EXPECT_FALSE(AutoRecovery::ReadRecoveryInfo(base, info));
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries("/a.cos"), IsEmpty());
    Save("/a.cos", "other");
    EXPECT_TRUE(wxFileExists(base + ".autosave"));
}

/// Files can't grow beyond a size while it lives, as on a full disk.
class FullDisk
{
public:
    explicit FullDisk(rlim_t size) : m_handler(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit limit = {size, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_before);
        std::signal(SIGXFSZ, m_handler);
    }

private:
    void (*m_handler)(int);
    rlimit m_before = {};
};

TEST_F(AutoRecoveryTest, AFailedWriteKeepsTheEarlierCopy)
{
    const wxString base = Save("/a.cos", "good");
    {
        const FullDisk disk(1000);
        EXPECT_FALSE(AutoRecovery::SaveText(base, std::string(5000, 'x'), "/a.cos", "title"));
        EXPECT_FALSE(
            AutoRecovery::SaveText(AutoRecovery::GetNamedAutoSavePath("/b.cos"), "x", "/b.cos", wxString('t', 5000)));
    }
    EXPECT_EQ(Read("/a.cos"), "good");
    EXPECT_FALSE(wxFileExists(AutoRecovery::GetAutoSaveDir() + "/Velk__b.cos.autosave"));
}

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

TEST_F(UntitledRecoveryTest, TheCopyGoesWithAnEditorWhoseChangesWereDeclined)
{
    Type("outs \"bell\"");
    const wxString base = AutoRecovery::GetUntitledAutoSavePath(0);
    ASSERT_TRUE(AutoRecovery::SaveText(base, "outs", wxString(), "Untitled 1"));
    GetActiveEditor(app)->Autosave().Adopt(base);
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
    ASSERT_TRUE(AutoRecovery::SaveText(base, "text", wxString(), "Untitled 7"));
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
