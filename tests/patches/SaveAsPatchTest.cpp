#include "patches/SaveAsPatch.h"

#include "connection/EngineTarget.h"
#include "patches/PatchEditing.h"
#include "patches/PatchEditorPanel.h"
#include "support/DialogAnswers.h"
#include "support/EditorAppFrame.h"
#include "support/PrivateHome.h"
#include "support/StandInGame.h"

#include <gmock/gmock.h>
#include <wx/choicdlg.h>

#include <optional>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// A script editor beside a Creatures 2 with the sample world.
class SaveAsPatchTest : public testing::Test
{
protected:
    class Frame : public EditorAppFrame
    {
    public:
        std::optional<NotSent> obstacle;

        void WhenConnected(std::function<void()> then, std::function<void(NotSent)> otherwise) override
        {
            obstacle ? otherwise(*obstacle) : then();
        }
        void AddDocument(DocumentPanel& document, bool select) override
        {
            DocumentPanel* const before = activeDocument;
            EditorAppFrame::AddDocument(document, select);
            activeDocument = select ? &document : before;
        }
    };

    SaveAsPatchTest()
    {
        CreatureConnection::EngineInstance copy;
        copy.port = game.Port();
        EngineTarget::Select(copy);
        app.game = GameVersion::Creatures2;
        app.executor.ConfigureForGame(app.game);
        app.parts.documentKinds.push_back(&kPatchDocuments);
    }
    ~SaveAsPatchTest() override { EngineTarget::Clear(); }

    void Run(const wxString& script)
    {
        CreateEditorWithContent(app, "toy.cos", script, -1, -1, -1, -1, true);
        command.Run();
    }
    PatchEditorPanel* WaitForPatch()
    {
        WaitUntil([&] { return GetActiveDocument<PatchEditorPanel>(app) != nullptr; });
        return GetActiveDocument<PatchEditorPanel>(app);
    }

    const PrivateHome home;
    StandInGame game{GameVersion::Creatures2};
    Frame app;
    SaveAsPatch command{app};
};

constexpr char kScript[] = "scrp 3 1 2 1\nsetv va01 4\nendm\n";

} // namespace

TEST_F(SaveAsPatchTest, PutsTheChangesIntoAPatch)
{
    Run(kScript);
    PatchEditorPanel* patch = WaitForPatch();
    ASSERT_TRUE(patch);
    EXPECT_TRUE(patch->IsModified());
    ASSERT_EQ(patch->GetPatch().ops.size(), 1u);
    EXPECT_EQ(Evaluate(patch->GetPatch().ops[0], true, "setv va01 3,endm").text, "setv va01 4,endm");

    // The same patch gets another version of the script.
    DialogAnswers answers({wxID_OK, wxID_YES});
    answers.onDialog = [&] {
        if (auto* dialog = dynamic_cast<wxSingleChoiceDialog*>(wxWindow::FindWindowByLabel("Save as Patch")))
            dialog->SetSelection(1);
    };
    Run("scrp 3 1 2 1\nsetv va01 5\nendm\ninst\n");
    ASSERT_TRUE(WaitUntil([&] { return answers.texts.size() == 2; }));
    ASSERT_TRUE(WaitForPatch());
    EXPECT_THAT(answers.texts[1].utf8_string(), HasSubstr("already has an operation for script 3 1 2 1."));
    ASSERT_EQ(patch->GetPatch().ops.size(), 1u);
    EXPECT_THAT(patch->GetText(), HasSubstr("va01 5"));
}

TEST_F(SaveAsPatchTest, LeavesTheKeyboardToAUserWhoWritesOn)
{
    Run(kScript);
    CaosEditorPanel* editor = GetActiveEditor(app);
    editor->Show();
    editor->FocusContent();
    ASSERT_TRUE(WaitUntil([] { return IsUserWriting(); }));
    ASSERT_TRUE(WaitUntil([&] { return app.documents.size() == 2; }));
    HandlePendingEvents();
    EXPECT_EQ(GetActiveEditor(app), editor);
}

TEST_F(SaveAsPatchTest, SaysWhyThereIsNoPatch)
{
    const struct
    {
        const char* script;
        const char* answer;
    } cases[] = {
        {"inst\n", "Save as Patch: Save as Patch needs an event script."},
        {"scrp 3 1 2 1\nsetv va01 3\nendm\n", "Save as Patch: No event script changes to save as a patch."},
    };
    for (const auto& [script, answer] : cases) {
        DialogAnswers answers({wxID_OK});
        Run(script);
        ASSERT_TRUE(WaitUntil([&] { return !answers.texts.empty(); }));
        EXPECT_THAT(answers.texts[0].utf8_string(), StartsWith(answer));
    }
    app.obstacle = NotSent::GameLeft;
    Run(kScript);
    EXPECT_THAT(app.errors, ElementsAre("No patch was made. The window shows another game now."));
    app.obstacle = NotSent::Unreachable;
    DialogAnswers answers({wxID_OK});
    Run(kScript);
    EXPECT_THAT(answers.texts[0].utf8_string(),
                StartsWith("Save as Patch: Velk couldn't read the game's script 3 1 2 1,"));
}

TEST_F(SaveAsPatchTest, TakesNoScriptOfAnotherGame)
{
    CaosEditorPanel* editor = CreateEditorWithContent(app, "toy.cos", kScript, -1, -1, -1, -1, true);
    editor->Origin().SetGame(GameVersion::Creatures1);
    DialogAnswers answers({wxID_OK});
    command.Run();
    ASSERT_EQ(answers.texts.size(), 1u);
    EXPECT_THAT(answers.texts[0].utf8_string(),
                StartsWith("Save as Patch: The script is for Creatures 1, but the window shows Creatures 2."));
    EXPECT_FALSE(GetActiveDocument<PatchEditorPanel>(app));
}

TEST_F(SaveAsPatchTest, StartsFromTheScriptThatTheEditorGotFromTheGame)
{
    app.obstacle = NotSent::GameLeft;
    Run(kScript);
    EXPECT_THAT(app.errors, ElementsAre("No patch was made. The window shows another game now."));
    app.obstacle = NotSent::Unreachable;
    CaosEditorPanel* editor = ShowGameScript(app, {3, 1, 2, 1}, "setv va01 9,endm", true);
    editor->SetContent(kScript, true);
    command.Run();
    PatchEditorPanel* patch = WaitForPatch();
    ASSERT_TRUE(patch);
    EXPECT_EQ(Evaluate(patch->GetPatch().ops[0], true, "setv va01 9,endm").text, "setv va01 4,endm");
}
