#include "controller/ScriptInjector.h"

#include "connection/EngineTarget.h"
#include "controller/GameSession.h"
#include "controller/InjectToast.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "support/FakeAppFrame.h"
#include "support/Gui.h"
#include "support/PrivateHome.h"
#include "support/StandInGame.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <wx/frame.h>
#include <wx/modalhook.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Answers every question that comes up, and remembers it.
class Answers : public wxModalDialogHook
{
public:
    explicit Answers(int answer) : m_answer(answer) { Register(); }

    int count = 0;

private:
    int Enter(wxDialog*) override
    {
        ++count;
        return m_answer;
    }

    int m_answer;
};

/// A window with a script, and the game that it is for.
class ScriptInjectorTest : public testing::TestWithParam<GameVersion>
{
protected:
    ScriptInjectorTest()
    {
        app.frame = &frame;
        app.activeEditor = &editor;
        editor.SetTitle("toy.cos");
        frame.Show();
    }
    ~ScriptInjectorTest() override
    {
        EngineTarget::Clear();
        frame.Destroy();
    }

    /// Makes the game the window's, reached by its port.
    void Choose(const StandInGame& standIn, GameVersion version)
    {
        CreatureConnection::EngineInstance copy;
        copy.name = "Docking Station";
        copy.directory = home.Path();
        copy.machineCfgPath = home.Write("machine.cfg", "\"Game Name\" \"Docking Station\"\n");
        copy.port = standIn.Port();
        if (IsNewerGame(version))
            EngineTarget::Select(copy);
        app.game = version;
        session.LoadGameData(version);
    }

    void Inject(const wxString& script, const InjectChoice& choice = {.install = true, .events = true})
    {
        editor.SetContent(script, false);
        if (app.game == GameVersion::Creatures1)
            injector.InjectWhole();
        else
            injector.InjectSections(choice);
        EXPECT_TRUE(WaitUntil([&] { return !injector.IsBusy(); }));
    }

    PrivateHome home;
    Preferences& preferences = Preferences::Current();
    FakeAppFrame app;
    wxFrame& frame = *new wxFrame(nullptr, wxID_ANY, "Editor", wxDefaultPosition, wxSize(600, 400));
    CaosEditorPanel& editor = *new CaosEditorPanel(&frame, app, 7);
    GameSession session{app};
    InjectToast toast{app};
    ScriptInjector injector{app, session, toast};
};

/// What a game was sent, without the questions that go before.
std::vector<std::string> Injected(const StandInGame& game)
{
    std::vector<std::string> scripts = game.Scripts();
    std::erase_if(scripts, [](const std::string& script) {
        return script.starts_with("outs \"test\"") || script.starts_with("outv eame") || script.starts_with("dde: putv") ||
               script.find("gids") != std::string::npos;
    });
    return scripts;
}

TEST_F(ScriptInjectorTest, SendsTheSectionsToANewerGame)
{
    StandInGame game(GameVersion::Creatures3);
    Choose(game, GameVersion::Creatures3);
    Inject("scrp 2 3 4 9\n  outv 1\nendm\niscr\nouts \"hi\"\n");
    EXPECT_THAT(Injected(game), ElementsAre("scrp 2 3 4 9\noutv 1\nendm", "\nouts \"hi\""));
    EXPECT_THAT(app.errors, IsEmpty());
    EXPECT_THAT(app.outputs, ElementsAre("[toy.cos] Install: hi"));
    EXPECT_EQ(app.scriptoriumRefreshes, 1);
    EXPECT_EQ(app.connections, std::vector{GameVersion::Creatures3});
}

} // namespace
