// What users rely on in documents of every kind, tried in the real window.

#include "app/MainWindow.h"
#include "core/AutoRecovery.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "formats/AgentEdit.h"
#include "formats/AgentIO.h"
#include "formats/SampleCobs.h"
#include "support/DialogAnswers.h"
#include "support/FileChoice.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"
#include "ui/CommandIds.h"
#include "ui/Documents.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/frame.h>

using testing::IsEmpty;
using testing::SizeIs;

namespace {

class DocumentKindsTest : public testing::TestWithParam<const char*>
{
protected:
    DocumentKindsTest()
    {
        preferences.watchFilesForChanges = false; // Only saving asks.
        Preferences::SetCurrent(&preferences);
        window = &MainWindow::Create(preferences);
        window->GetFrame()->Show();
        HandlePendingEvents();
        Write(file);
    }
    ~DocumentKindsTest() override
    {
        window->GetFrame()->Destroy();
        HandlePendingEvents();
        Preferences::SetCurrent(nullptr);
    }

    wxString Path(const std::string& name) const { return FileUtil::FromNativePath(home.Path() / name); }

    void Write(const std::string& name) const
    {
        AgentDocument agent;
        agent.blocks = {NewAgentBlock(AgentBlockKind::Dsag)};
        agent.blocks[0].name = "Toy";
        wxString error;
        if (name.ends_with(".agent"))
            EXPECT_TRUE(AgentIO::Save(Path(name), agent, error)) << error;
        else if (name.ends_with(".cob"))
            home.Write(name, kCob2);
        else
            home.Write(name, name.ends_with(".patch") ? "edit 2 15 1000 9\n- va00 12\n+ va00 14\n" : "outv 1\n");
    }

    DocumentPanel& Open(const std::string& name)
    {
        window->OpenFile(Path(name));
        return *FindDocument(*window, Path(name));
    }

    void Run(int command)
    {
        EXPECT_TRUE(window->GetCommands().CanRun(command));
        window->GetCommands().Run(command);
    }

    const std::string file = std::string("toy.") + GetParam();
    const PrivateHome home;
    Preferences preferences;
    MainWindow* window = nullptr;
};

INSTANTIATE_TEST_SUITE_P(Kinds, DocumentKindsTest, testing::Values("cos", "cob", "agent", "patch", "glsl"),
                         [](const testing::TestParamInfo<const char*>& info) { return std::string(info.param); });

TEST_P(DocumentKindsTest, ItsOwnSavesAreNoChangesFromOutside)
{
    DocumentPanel& document = Open(file);
    const DialogAnswers none;
    for (int i = 0; i < 2; ++i) {
        document.SetModified(true);
        Run(ID_FileSave);
        EXPECT_FALSE(document.IsModified());
    }
}

TEST_P(DocumentKindsTest, SavingWithoutAChangeKeepsEveryByte)
{
    const bool isText = file == "toy.cos" || file == "toy.glsl";
    if (isText)
        home.Write(file, "* in an encoding of its own: \xE9\n");
    const std::string before = home.Read(file);
    Open(file);
    Run(ID_FileSave);
    EXPECT_EQ(home.Read(file), before);
}

TEST_P(DocumentKindsTest, CanBeClosedWithoutTheMouse)
{
    Open(file);
    Run(ID_FileClose);
    EXPECT_THAT(window->GetDocuments(), IsEmpty());
}

TEST_P(DocumentKindsTest, ClosingAsksBeforeItOverwritesWhatAnotherProgramWrote)
{
    DocumentPanel& document = Open(file);
    document.SetModified(true);
    home.Write(file, "theirs");
    const DialogAnswers answers({wxID_YES, wxID_CANCEL});
    EXPECT_FALSE(document.PromptSaveIfModified());
    EXPECT_EQ(home.Read(file), "theirs");
}

TEST_P(DocumentKindsTest, AFileThatCannotBeReadAgainIsNotOverwrittenUnasked)
{
    DocumentPanel& document = Open(file);
    home.Write(file, "no document");
    constexpr std::uintmax_t kSize = 300 << 20; // more than a text may have
    std::filesystem::resize_file(home.Path() / file, kSize);
    wxString error;
    EXPECT_FALSE(document.Reload(error));
    document.SetModified(true);
    const DialogAnswers answers({wxID_CANCEL});
    Run(ID_FileSave);
    EXPECT_EQ(std::filesystem::file_size(home.Path() / file), kSize);
}

TEST_P(DocumentKindsTest, IsNotSavedOverAFileThatAnotherTabHas)
{
    const DocumentKind& kind = Open(file).GetKind();
    const std::string before = home.Read(file);
    DocumentPanel& other = window->MakeDocument(kind);
    window->AddDocument(other, true);
    const bool hasLog = file == "toy.glsl"; // and says there that it isn't saved
    const DialogAnswers answers(std::vector<int>(hasLog ? 0 : 1, wxID_OK));
    const FileChoice choice(Path(file));
    other.SaveAs();
    EXPECT_EQ(home.Read(file), before);
    EXPECT_EQ(other.GetFilePath(), "");
}

TEST_P(DocumentKindsTest, RecoveredChangesAreKeptUntilTheyAreSaved)
{
    Open(file).SetModified(true);
    window->RemoveDocument(*window->GetActiveDocument()); // without an answer, as when the system ends the program
    ASSERT_THAT(AutoRecovery::FindNamedRecoveries(Path(file)), SizeIs(1));
    const DialogAnswers answers({wxID_YES});
    const DocumentPanel& document = Open(file);
    EXPECT_TRUE(document.IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(Path(file)), SizeIs(1));
    Run(ID_FileSave);
    EXPECT_FALSE(document.IsModified());
    EXPECT_THAT(AutoRecovery::FindNamedRecoveries(Path(file)), IsEmpty());
}

TEST_P(DocumentKindsTest, RecoveredChangesReturnToAFileThatIsGone)
{
    Open(file).SetModified(true);
    window->RemoveDocument(*window->GetActiveDocument()); // as above
    std::filesystem::remove(home.Path() / file);
    const DialogAnswers answers({wxID_YES});
    window->OpenFile(Path(file));
    ASSERT_THAT(window->GetDocuments(), SizeIs(1));
    EXPECT_EQ(window->GetDocuments()[0]->GetFilePath(), Path(file));
    Run(ID_FileSave);
    EXPECT_NE(home.Read(file), "");
}

TEST_P(DocumentKindsTest, RecoveredChangesDoNotReplaceAnotherVersionOfTheFileUnasked)
{
    Open(file).SetModified(true);
    window->RemoveDocument(*window->GetActiveDocument()); // as above
    // Another program saves it, on a computer whose clock is behind.
    const std::filesystem::path path = home.Write(file, home.Read(file));
    const auto theirs = std::filesystem::last_write_time(path) - std::chrono::hours(1);
    std::filesystem::last_write_time(path, theirs);
    const std::filesystem::path copies = FileUtil::ToNativePath(AutoRecovery::GetAutoSaveDir());
    for (int i = 0; i < 2; ++i) {
        const DialogAnswers answers({wxID_YES, wxID_CANCEL});
        DocumentPanel& document = Open(file);
        // The program may crash once more before anything is saved.
        AutoRecovery::Finish();
        std::filesystem::copy(copies, home.Path() / "kept");
        Run(ID_FileSave);
        EXPECT_TRUE(answers.texts.back().StartsWith("Overwrite Changes on Disk")) << answers.texts.back();
        EXPECT_EQ(std::filesystem::last_write_time(path), theirs);
        window->RemoveDocument(document);
        AutoRecovery::Finish();
        std::filesystem::remove_all(copies);
        std::filesystem::rename(home.Path() / "kept", copies);
    }
}

} // namespace
