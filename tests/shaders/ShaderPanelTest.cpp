#include "shaders/ShaderPanel.h"

#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "shaders/ShaderEditing.h"
#include "shaders/core/ShaderTools.h"
#include "support/ConnectedAppFrame.h"
#include "support/Controls.h"
#include "support/DialogAnswers.h"
#include "support/FileChoice.h"
#include "support/PrivateHome.h"
#include "toolkit/StyledText.h"
#include "toolkit/TextView.h"

#include <gmock/gmock.h>
#include <wx/button.h>
#include <wx/textctrl.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class ShaderPanelTest : public testing::Test
{
protected:
    ShaderPanelTest()
    {
        home.Set("PATH", (tools.folder.Path().string() + ":" + std::getenv("PATH")).c_str());
        app.parts.documentKinds.push_back(&kShaderDocuments);
        game.port = app.standIn.Port();
        game.machineCfgPath = folder.Write("game/machine.cfg", "\"Shaders Directory\" \"My Shaders\"\n");
        EngineTarget::Select(game);
        panel = &dynamic_cast<ShaderPanel&>(app.MakeDocument(kShaderDocuments));
        app.AddDocument(*panel, true);
        panel->Show();
    }

    wxString Path(const char* name) const { return FileUtil::FromNativePath(folder.Path() / name); }

    wxStyledTextCtrl& Editor() { return *FindAll<wxStyledTextCtrl>(*panel).front(); }
    std::string Source() { return StyledText::GetBytes(Editor()); }
    std::string Log() { return StyledText::GetBytes(*FindAll<TextView>(*panel).front()); }
    wxTextCtrl& Name() { return *FindAll<wxTextCtrl>(*panel).front(); }

    wxButton& Button(const wxString& label)
    {
        panel->UpdateWindowUI(wxUPDATE_UI_RECURSE);
        for (wxButton* button : FindAll<wxButton>(*panel)) {
            if (button->GetLabel() == label)
                return *button;
        }
        throw std::runtime_error("No such button");
    }
    void Press(const wxString& label)
    {
        wxButton& button = Button(label);
        EXPECT_TRUE(button.IsEnabled()) << label;
        wxCommandEvent event(wxEVT_BUTTON, button.GetId());
        button.ProcessWindowEvent(event);
    }
    /// Lets things happen until the log says so.
    testing::AssertionResult Says(const std::string& text)
    {
        if (WaitUntil([&] { return Log().find(text) != std::string::npos; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "The log says: " << Log();
    }
    void CompileWell()
    {
        Press("Compile");
        ASSERT_TRUE(Says("Compiled OK: "));
    }

    PrivateHome home;
    ShaderTools tools;
    TemporaryFolder folder;
    ConnectedAppFrame app;
    CreatureConnection::EngineInstance game;
    ShaderPanel* panel = nullptr;
};

} // namespace

TEST_F(ShaderPanelTest, BeginsWithAFunctionThatWorks)
{
    EXPECT_EQ(panel->GetWindowTitle(), "Untitled Shader");
    EXPECT_EQ(Name().GetValue(), "myshader");
    EXPECT_FALSE(Editor().CanUndo());
    for (const char* label : {"Install to Game", "Save Pack...", "Export Agent..."})
        EXPECT_FALSE(Button(label).IsEnabled()) << label;
    CompileWell();
    EXPECT_THAT(Log(), testing::StartsWith("Compiling...\nCompiled OK: "));
    for (const char* label : {"Install to Game", "Save Pack...", "Export Agent..."})
        EXPECT_TRUE(Button(label).IsEnabled()) << label;
}

TEST_F(ShaderPanelTest, HasNoWiderLinesWhereScriptsHaveALargeFont)
{
    const int height = Editor().TextHeight(0);
    Preferences::Current().editorFontSize = 30;
    panel->ApplyEditorSettings();
    EXPECT_EQ(Editor().TextHeight(0), height);
}

TEST_F(ShaderPanelTest, ShowsWhatIsWrongAndForgetsTheOldPack)
{
    CompileWell();
    Editor().AppendText("vec4 x = ;");
    Press("Compile");
    ASSERT_TRUE(Says("The shader has errors:\nspliced.frag:"));
    EXPECT_FALSE(Button("Save Pack...").IsEnabled());

    std::filesystem::remove(tools.folder.Path() / "dxc");
    home.Set("PATH", "/nowhere");
    Press("Compile");
    EXPECT_EQ(Log(), "Compiling...\nShader compilation is unavailable because Velk couldn't find the required compiler "
                     "tools.");
}

TEST_F(ShaderPanelTest, PutsTheShaderIntoTheGame)
{
    CompileWell();
    Name().SetValue(" Sparkle.ceshad ");
    Editor().AppendText("// changed\n");
    Press("Install to Game");
    ASSERT_TRUE(Says("Installed 'sparkle' and reloaded in-game. Agents using shdr \"sparkle\" now show the update."));
    EXPECT_EQ(app.standIn.Scripts().back(), "dbg: shdr");
    const std::string pack = folder.Read("game/My Shaders/sparkle.ceshad");
    const CeshadBuilder::PackInfo info = CeshadBuilder::Inspect(FileUtil::AsBytes(pack));
    EXPECT_EQ(info.glsl, Source()) << "what was changed is compiled first";

    app.standIn.Answer("dbg: shdr", "Invalid command");
    Press("Install to Game");
    EXPECT_TRUE(Says("Installed, but reloading in-game reported error 0: Invalid command"));
    app.standIn.Misbehave(Mishap::Vanish);
    Press("Install to Game");
    EXPECT_TRUE(Says("Velk couldn't contact the game to reload it."));
}

TEST_F(ShaderPanelTest, InstallsWhatWasTypedWhileItCompiled)
{
    CompileWell();
    Editor().AppendText("// changed\n");
    Press("Install to Game");
    Name().SetValue("next"); // for the next one
    Editor().AppendText("// and again\n");
    ASSERT_TRUE(Says("Installed 'myshader'"));
    const std::string pack = folder.Read("game/My Shaders/myshader.ceshad");
    EXPECT_EQ(CeshadBuilder::Inspect(FileUtil::AsBytes(pack)).glsl, Source());
}

TEST_F(ShaderPanelTest, LeavesTheKeyboardWhereTheUserHasPutIt)
{
    const auto focus = [](wxWindow& window) {
        window.SetFocus();
        return WaitUntil([&] { return window.HasFocus(); });
    };
    auto& compile = Button("Compile");
    ASSERT_TRUE(focus(compile));
    Press("Compile");
    EXPECT_TRUE(WaitUntil([&] { return Editor().HasFocus(); })) << "The button is disabled now.";
    ASSERT_TRUE(Says("Compiled OK: "));

    auto& elsewhere = *new wxButton(app.frame, wxID_ANY, "Elsewhere");
    ASSERT_TRUE(focus(elsewhere));
    Editor().AppendText("// changed\n");
    Press("Install to Game");
    Editor().AppendText("// and again\n"); // so it compiles twice
    ASSERT_TRUE(Says("Installed 'myshader'"));
    EXPECT_TRUE(elsewhere.HasFocus());
}

TEST_F(ShaderPanelTest, AsksBeforeItReplacesAnotherShaderInTheGame)
{
    folder.Write("game/My Shaders/myshader.ceshad", "another");
    CompileWell();
    {
        const DialogAnswers answers({wxID_NO});
        Press("Install to Game");
        EXPECT_THAT(answers.texts[0].utf8_string(), HasSubstr("'myshader.ceshad' already exists"));
    }
    EXPECT_EQ(folder.Read("game/My Shaders/myshader.ceshad"), "another");
    EXPECT_THAT(app.standIn.Scripts(), IsEmpty());

    const DialogAnswers answers({wxID_YES});
    Press("Install to Game");
    ASSERT_TRUE(Says("Installed 'myshader'"));
    Press("Install to Game"); // its own now
}

TEST_F(ShaderPanelTest, InstallsNothingIntoAGameThatWasChosenMeanwhile)
{
    CompileWell();
    Editor().AppendText("// changed\n");
    Press("Install to Game"); // which compiles first
    game.machineCfgPath = folder.Write("other/machine.cfg", "\"Shaders Directory\" \"Shaders\"\n");
    EngineTarget::Select(game);
    EXPECT_TRUE(Says("The shader wasn't installed: the window is connected to another game now."));
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "other/Shaders"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "game/My Shaders"));
    EXPECT_THAT(app.standIn.Scripts(), IsEmpty());
}

TEST_F(ShaderPanelTest, FindsTheShadersBesideTheGamesOtherFolders)
{
    folder.Write("game/machine.cfg", "\"Main Directory\" \"" + (folder.Path() / "main/").string() + "\"\n");
    CompileWell();
    Press("Install to Game");
    ASSERT_TRUE(Says("Wrote "));
    EXPECT_TRUE(std::filesystem::exists(folder.Path() / "main/Shaders/myshader.ceshad"));

    folder.Write("game/machine.cfg", "\n");
    Press("Install to Game");
    EXPECT_TRUE(Says("Could not resolve the game's Shaders directory from machine.cfg."));
}

TEST_F(ShaderPanelTest, WritesNothingUnderANameThatLeadsElsewhere)
{
    CompileWell();
    Name().SetValue("../sparkle");
    Press("Install to Game");
    EXPECT_THAT(Log(), HasSubstr("The shader's name can't be used"));
    Name().SetValue(wxString::FromUTF8("звезда"));
    Press("Install to Game");
    EXPECT_THAT(Log(), HasSubstr("Creatures can't store them"));
    Name().SetValue("");
    Press("Export Agent...");
    EXPECT_THAT(Log(), HasSubstr("Enter a shader name first."));
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "game/sparkle.ceshad"));
    EXPECT_THAT(app.standIn.Scripts(), IsEmpty());
}

TEST_F(ShaderPanelTest, StaysOpenWhileItCompiles)
{
    tools.Write("glslc", "sleep 1000");
    Press("Compile");
    EXPECT_TRUE(panel->NeedsSaving());
    EXPECT_FALSE(Button("Compile").IsEnabled());
    EXPECT_FALSE(Button("Open...").IsEnabled());
    {
        const DialogAnswers answers({wxID_OK});
        EXPECT_FALSE(panel->PromptSaveIfModified());
        EXPECT_THAT(answers.texts[0].utf8_string(), HasSubstr("still compiling"));
    }
    app.RemoveDocument(*panel); // ends the compiler
}

TEST_F(ShaderPanelTest, OpensTheSourceOfAPack)
{
    const std::vector<std::uint8_t> pack = CeshadBuilder::PackContainer(
        {.glsl = {'a', '\r', '\n'}, .spirv = {}, .msl = {}, .hlsl51 = {}, .meta = {}, .dxil = {}});
    folder.Write("Water Glow.CESHAD", FileUtil::AsText(pack));
    wxString error;
    ASSERT_TRUE(panel->Load(Path("Water Glow.CESHAD"), error)) << error;
    EXPECT_EQ(Source(), "a\r\n");
    EXPECT_EQ(Name().GetValue(), "water glow");
    EXPECT_EQ(panel->GetCaption(), "Water Glow.CESHAD");
    EXPECT_EQ(panel->GetFilePath(), "") << "its text has no file of its own";
    EXPECT_EQ(FindDocument(app, Path("Water Glow.CESHAD")), panel);

    // A name may come from anywhere.
    ASSERT_TRUE(panel->LoadCeshadData(pack, "../../x/Glow.ceshad", "chunk", error)) << error;
    EXPECT_EQ(Name().GetValue(), "glow");
    EXPECT_EQ(FindDocument(app, "chunk"), panel);

    const std::vector<std::uint8_t> empty = CeshadBuilder::PackContainer({});
    EXPECT_FALSE(panel->LoadCeshadData(empty, "empty", "", error));
    EXPECT_EQ(error, "This shader pack contains no editable GLSL source.");
    EXPECT_FALSE(panel->LoadCeshadData({}, "none", "", error));
    EXPECT_THAT(error.utf8_string(), HasSubstr("Not a valid shader pack: file is too small"));
    EXPECT_EQ(Source(), "a\r\n");
}

TEST_F(ShaderPanelTest, SavesAndReadsItsFile)
{
    folder.Write("Glow.GLSL", "// caf\xE9\n");
    wxString error;
    ASSERT_TRUE(panel->Load(Path("Glow.GLSL"), error)) << error;
    EXPECT_FALSE(panel->IsModified());
    Editor().AppendText("x");
    EXPECT_EQ(panel->GetWindowTitle(), "Glow.GLSL *");
    Press("Save GLSL...");
    EXPECT_EQ(folder.Read("Glow.GLSL"), "// caf\xC3\xA9\nx");
    EXPECT_FALSE(panel->IsModified());
    EXPECT_THAT(app.savedFiles, ElementsAre(Path("Glow.GLSL")));

    Name().SetValue("mine");
    folder.Write("Glow.GLSL", "new");
    ASSERT_TRUE(panel->Reload(error)) << error;
    EXPECT_EQ(Source(), "new");
    EXPECT_EQ(Name().GetValue(), "mine");

    std::filesystem::remove(folder.Path() / "Glow.GLSL");
    EXPECT_FALSE(panel->Reload(error));
    EXPECT_EQ(Source(), "new");
    EXPECT_FALSE(panel->Load(Path("gone.glsl"), error));
    EXPECT_THAT(error.utf8_string(), HasSubstr("Failed to open shader source '"));

    folder.Write("file", "");
    SaveFailure failure;
    EXPECT_FALSE(panel->WriteGlsl(Path("file/x.glsl"), error));
    EXPECT_EQ(panel->GetFilePath(), Path("Glow.GLSL"));
}

TEST_F(ShaderPanelTest, AsksBeforeChangesGetLost)
{
    EXPECT_TRUE(panel->PromptSaveIfModified());
    Editor().AppendText("x");
    const DialogAnswers answers({wxID_CANCEL, wxID_NO});
    EXPECT_FALSE(panel->PromptSaveIfModified());
    EXPECT_TRUE(panel->PromptSaveIfModified());
    EXPECT_EQ(answers.texts[0], "Shader Editor: Save changes to the shader source before closing?");
}

TEST_F(ShaderPanelTest, AsksBeforeAnotherFileTakesThePlaceOfChanges)
{
    Editor().AppendText("// mine");
    const std::string mine = Source();
    const DialogAnswers answers({wxID_CANCEL, wxID_NO});
    const FileChoice choice(FileUtil::FromNativePath(folder.Write("other.glsl", "other")));
    Press("Open...");
    EXPECT_EQ(Source(), mine);
    Press("Open...");
    EXPECT_EQ(Source(), "other");
}

TEST_F(ShaderPanelTest, AFileThatAnotherTabHasIsShownThere)
{
    const wxString path = FileUtil::FromNativePath(folder.Write("glow.glsl", "glow"));
    wxString error;
    auto& other = dynamic_cast<ShaderPanel&>(app.MakeDocument(kShaderDocuments));
    ASSERT_TRUE(other.Load(path, error)) << error;
    app.AddDocument(other, true);
    app.ActivateDocument(*panel);
    const FileChoice choice(path);
    Press("Open...");
    EXPECT_EQ(app.activeDocument, &other);
    EXPECT_EQ(panel->GetFilePath(), "");
}

TEST_F(ShaderPanelTest, KeepsARecoveryCopyOfWhatIsUnsaved)
{
    Editor().AppendText("// unsaved");
    app.RemoveDocument(*panel); // without an answer, as when the system ends the program
    const std::vector<AutoRecovery::RecoveryInfo> copies = AutoRecovery::FindUntitledRecoveries("shader_");
    ASSERT_EQ(copies.size(), 1u);

    panel = &dynamic_cast<ShaderPanel&>(app.MakeDocument(kShaderDocuments));
    wxString error;
    ASSERT_TRUE(panel->Recover(copies[0], error)) << error;
    EXPECT_THAT(Source(), testing::EndsWith("// unsaved"));
    EXPECT_TRUE(panel->IsModified());
    panel->SetModified(false);
    EXPECT_THAT(AutoRecovery::FindUntitledRecoveries("shader_"), IsEmpty());
    panel->Destroy();
}

TEST_F(ShaderPanelTest, OffersUnsavedChangesToAFileThatItOpens)
{
    const wxString path = FileUtil::FromNativePath(folder.Write("glow.glsl", "saved"));
    wxString base;
    ASSERT_TRUE(AutoRecovery::Save(
        {.bytes = "unsaved", .documentPath = path, .displayName = "glow.glsl", .prefix = "shader_"}, base));
    const DialogAnswers answers({wxID_YES});
    const FileChoice choice(path);
    Press("Open...");
    EXPECT_THAT(answers.texts, ElementsAre(HasSubstr("Recover the unsaved changes to shader \"glow.glsl\"")));
    EXPECT_EQ(Source(), "unsaved");
    EXPECT_EQ(panel->GetFilePath(), path);
    EXPECT_TRUE(panel->IsModified());
}
