#include "core/AutoRecovery.h"

#include "core/FileLock.h"
#include "core/FileUtil.h"
#include "support/FullDisk.h"
#include "support/PrivateHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/filename.h>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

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
        EXPECT_TRUE(SaveText(base, text.utf8_string(), path));
        return base;
    }
    static bool SaveText(const wxString& base, std::string_view text, const wxString& path,
                         const wxString& title = "title")
    {
        return AutoRecovery::SaveCobBytes(base, FileUtil::AsBytes(text), path, title, wxString());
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

    /// Replaces a copy in a program that is killed on the way.
    static void DieWhileSaving(const wxString& base, const std::string& text, const wxString& title)
    {
        const pid_t child = fork();
        if (child == 0) {
            const FullDisk disk(1000);
            std::signal(SIGXFSZ, [](int) { raise(SIGKILL); });
            SaveText(base, text, "/a.cos", title);
            _exit(0);
        }
        int status = 0;
        EXPECT_EQ(waitpid(child, &status, 0), child);
        EXPECT_TRUE(WIFSIGNALED(status));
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
    const wxString paths[] = {"/a/b_c.cos",       "/a/b/c.cos", longPath + "x.cos",
                              longPath + "y.cos", "/a\nb.cos",  FileUtil::FromNativePath("/b\xFCr.cos")};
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

TEST_F(AutoRecoveryTest, KeepsAnythingThatIsHandedOver)
{
    wxString first;
    wxString second;
    ASSERT_TRUE(AutoRecovery::Save({.bytes = "old", .displayName = "Script 2 3 4 5"}, first));
    ASSERT_TRUE(AutoRecovery::Save({.bytes = "other", .displayName = "Script 2 3 4 6"}, second));
    ASSERT_TRUE(AutoRecovery::Save({.bytes = "new", .displayName = "Script 2 3 4 5"}, first));
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries(), SizeIs(2));
    AutoRecovery::Cleanup(second);
    EXPECT_EQ(Read(wxString()), "new");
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

TEST_F(AutoRecoveryTest, ReadsCopiesOfEarlierVersions)
{
    Save("/a.cos", "text");
    for (const char* description : {"/a.cos\ntitle\ntime\n", "/a.cos\ntitle\ntime\n\n9-9_\n"}) {
        m_home.Write(".local/state/Velk/recovery/Velk__a.cos.autosave.meta", description);
        EXPECT_EQ(Read("/a.cos"), "text");
        EXPECT_EQ(AutoRecovery::FindNamedRecoveries("/a.cos").at(0).place, "");
    }
}

TEST_F(AutoRecoveryTest, CopiesOfARunningProgramBelongToIt)
{
    Save("/a.cos", "text");
    const std::filesystem::path folder = ".local/state/Velk/recovery";
    std::string description = m_home.Read(folder / "Velk__a.cos.autosave.meta");
    const std::string own = AutoRecovery::UntitledSessionToken().utf8_string();
    ASSERT_NE(description.find(own), std::string::npos);
    m_home.Write(folder / "Velk__a.cos.autosave.meta", description.replace(description.find(own), own.size(), "9-9_"));

    FileLock other;
    ASSERT_TRUE(other.Take(m_home.Path() / folder / "Velk_session_9-9_lock"));
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries("/a.cos"), IsEmpty());
    other.Release(); // as when that program ends, in whatever way
    EXPECT_EQ(Read("/a.cos"), "text");
    EXPECT_FALSE(std::filesystem::exists(m_home.Path() / folder / "Velk_session_9-9_lock"));
}

TEST_F(AutoRecoveryTest, AFailedWriteKeepsTheEarlierCopy)
{
    const wxString base = Save("/a.cos", "good");
    {
        const FullDisk disk(1000);
        EXPECT_FALSE(SaveText(base, std::string(5000, 'x'), "/a.cos"));
        EXPECT_FALSE(SaveText(AutoRecovery::GetNamedAutoSavePath("/b.cos"), "x", "/b.cos", wxString('t', 5000)));
    }
    EXPECT_EQ(Read("/a.cos"), "good");
    EXPECT_FALSE(wxFileExists(AutoRecovery::GetAutoSaveDir() + "/Velk__b.cos.autosave"));
}

TEST_F(AutoRecoveryTest, ACopyGoesWithWhatAKilledProgramHadBegunToWrite)
{
    const wxString longPath = "/" + wxString('x', 300);
    const std::string tooLong(2000, 'x');
    std::vector<wxString> bases;
    for (const wxString& path : {wxString("/a.cos"), wxString("/a.cos.autosave.cos"), longPath + "1", longPath + "2"}) {
        bases.push_back(Save(path, "text"));
        DieWhileSaving(bases.back(), tooLong, "title");
        DieWhileSaving(bases.back(), "text", tooLong);
    }
    const auto countFiles = [this] {
        const std::filesystem::directory_iterator files(m_home.Path() / ".local/state/Velk/recovery");
        return std::ranges::count_if(
            files, [](const auto& file) { return !file.path().filename().string().starts_with("Velk_session_"); });
    };
    for (std::ptrdiff_t left = 16; const wxString& base : bases) {
        EXPECT_EQ(countFiles(), left);
        AutoRecovery::Cleanup(base);
        left -= 4;
    }
    EXPECT_EQ(countFiles(), 0);
}

} // namespace
