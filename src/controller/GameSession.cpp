#include "controller/GameSession.h"

#include "connection/C1C2EngineInfo.h"
#include "connection/EngineTarget.h"
#include "connection/GamePhrases.h"
#include "core/FileUtil.h"
#include "core/Preferences.h"
#include "core/ProjectInfo.h"
#include "editor/ScriptEditors.h"
#include "ui/CommandIds.h"
#include "ui/IAppFrame.h"
#include "ui/MenuBuilder.h"

#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/utils.h>

#include <optional>
#include <utility>

using namespace CreatureConnection;

namespace {

GameVersion GameOf(const std::filesystem::path& machineConfig)
{
    return C2eGameVersionFromName(EngineInfo::GetGameName(machineConfig));
}

} // namespace

GameSession::GameSession(IAppFrame& frame)
    : m_frame(frame),
      m_game(Preferences::Current().defaultGameVersion),
      m_data(frame),
      m_detector([this](GameVersion found) { OnDetected(found); })
{
    CommandTable& commands = frame.GetCommands();
    for (const GameVersion game : kAllGames)
        commands.Add(ID_GameRefreshSyntax + static_cast<int>(game), [this, game] { SelectGame(game); });
    commands.Add(
        ID_GameRefreshSyntax, [this] { RefreshSyntax(); }, [this] { return IsNewerGame(m_game); });
    frame.GetServices().ConnectToGame = [this] { Connect(); };
    frame.GetServices().DisconnectGame = [this] { Disconnect(); };
}

void GameSession::Tell(GameNews news) const
{
    for (const auto& follower : m_followers)
        follower(news);
}

bool GameSession::IsConnected() const
{
    return m_connection.IsConnected() && IsSameGameFamily(m_connection.GetGameVersion(), m_game);
}

bool GameSession::EnsureConnection(bool report)
{
    if (IsConnected())
        return true;
    const wxBusyCursor busy;
    if (m_connection.ConnectToGame(m_game)) {
        Announce(m_connection.GetGameVersion());
        return true;
    }
    if (report)
        ReportUnreachable();
    return false;
}

void GameSession::Adopt(GameVersion game)
{
    if (!IsRunning(game) && m_connection.PrepareForGame(game))
        Announce(game);
}

void GameSession::Announce(GameVersion game)
{
    m_executor.ConfigureForGame(game);
    TakeOver(game, GameNews::Connected);
}

void GameSession::ChangeGame(GameVersion game)
{
    TakeOver(game, GameNews::OtherGame);
}

void GameSession::TakeOver(GameVersion game, GameNews news)
{
    m_detector.Cancel(); // What it finds now would take the window away from this game.
    m_attempt.Cancel();
    m_game = game;
    if (!IsConnected()) { // Nobody may reach a game that the window no longer shows.
        m_connection.Disconnect();
        m_executor.Disconnect();
    }
    ShowGame();
    LoadGameData(game);
    ReLexAllEditors(m_frame);
    MenuBuilder::UpdateBarsForGame(*m_frame.GetFrame(), game);
    ProbeEngineVersion();
    Tell(news);
}

void GameSession::Disconnect()
{
    m_detector.Cancel();
    m_attempt.Cancel();
    m_connection.Disconnect();
    m_executor.Disconnect();
}

void GameSession::Detect()
{
    m_attempt.Cancel();
    if (m_detector.Start())
        m_frame.SetStatusConnection("Detecting game...");
}

void GameSession::OnDetected(GameVersion found)
{
    Tell(GameNews::Searched);
    if (found != GameVersion::Unknown && m_connection.PrepareForGame(found)) {
        Announce(found);
        return;
    }
    const std::optional<EngineInstance> chosen = EngineTarget::Current();
    m_frame.SetStatusConnection(chosen && chosen->port <= 0 ? "Disconnected: selected game is not running"
                                                            : "Disconnected");
}

void GameSession::ReportUnreachable()
{
    Disconnect();
    ShowGame();
    m_frame.AppendError("Cannot connect to game engine.");
}

void GameSession::ConnectInBackground(std::function<void(bool isConnected)> then)
{
    using Found = std::pair<GameVersion, int>; // the game that answers, and its port
    const std::optional<EngineInstance> copy = EngineTarget::Current();
    m_frame.SetStatusConnection("Detecting game...");
    m_attempt.Run(
        [copy, game = m_game](const std::stop_token& stop) {
            GameConnection connection(stop);
            connection.ConnectToGame(game, copy);
            return Found(connection.GetGameVersion(), connection.GetPort());
        },
        [this, copy, then = std::move(then)](const Found& found) {
            const auto& [game, port] = found;
            then(EngineTarget::Current() == copy && m_connection.PrepareForGame(game, copy, port));
        });
}

void GameSession::Connect()
{
    if (IsConnected()) {
        RefreshGameName();
        return;
    }
    Disconnect();         // from a game that the window no longer means
    LoadGameData(m_game); // The scriptorium may have added names from a folder.
    ConnectInBackground([this](bool isConnected) {
        if (isConnected)
            Announce(m_connection.GetGameVersion());
        else
            Detect();
    });
}

void GameSession::SelectGame(GameVersion game)
{
    Disconnect();
    ChangeGame(game);
    ConnectInBackground([this, game](bool isConnected) {
        if (isConnected)
            Announce(game); // The user's choice stays, also when another game of its family answers.
        else
            ShowGame();
    });
}

void GameSession::LoadGameData(GameVersion game)
{
    m_data.Load(game, FindEngineFolder(game));
    if (IsNewerGame(game) && IsRunning(game))
        m_data.LoadCatalogues();
}

bool GameSession::IsRunning(GameVersion game) const
{
    return IsConnected() && m_connection.GetGameVersion() == game;
}

std::filesystem::path GameSession::FindEngineFolder(GameVersion game) const
{
    if (!IsNewerGame(game))
        return IsRunning(game) ? EngineInfo::GetC2Directory(static_cast<int>(game), "Main Directory")
                               : std::filesystem::path();
    const std::filesystem::path config =
        IsRunning(game) ? EngineTarget::FindMachineCfgPath() : EngineTarget::MachineCfgPath();
    if (config.empty() || GameOf(config) != game)
        return {};
    return EngineInfo::GetGameDirectory("Main Directory", config);
}

void GameSession::RefreshSyntax()
{
    const GameVersion game = m_game;
    if (!IsNewerGame(game))
        return;
    const std::filesystem::path folder = FindEngineFolder(game);
    if (folder.empty()) {
        wxMessageBox("Could not find the engine's Main Directory.", ProjectInfo::kTitle, wxOK | wxICON_WARNING,
                     m_frame.GetFrame());
    } else if (!m_data.LoadEngineSyntax(game, folder)) {
        wxMessageBox("Failed to load syntax from:\n" + FileUtil::FromNativePath(folder / "caos.syntax"),
                     ProjectInfo::kTitle, wxOK | wxICON_WARNING, m_frame.GetFrame());
    } else {
        ReLexAllEditors(m_frame);
        m_frame.GetServices().RefreshReferenceIfOpen();
        RefreshGameName();
    }
}

wxString GameSession::DisplayName() const
{
    const std::string name = m_connection.GetDisplayName();
    return FileUtil::DecodeUtf8OrLatin1(name.data(), name.size());
}

void GameSession::ShowGame()
{
    const wxString game = GameVersionDisplayName(m_game);
    const bool isConnected = IsConnected();
    const wxString name = isConnected ? DisplayName() : game;
    m_frame.GetFrame()->SetTitle(ProjectInfo::kTitle + (" - " + name));
    m_frame.SetStatusConnection(isConnected ? "Connected: " + name : wxString("Disconnected"));
    if (wxStatusBar* status = m_frame.GetFrame()->GetStatusBar())
        status->SetStatusText(game, 2);
}

void GameSession::RefreshGameName()
{
    if (!IsConnected())
        return;
    const GameVersion connected = m_connection.GetGameVersion();
    const std::filesystem::path config =
        IsNewerGame(connected) ? EngineTarget::FindMachineCfgPath() : std::filesystem::path();
    if (!config.empty() && GameOf(config) != connected) {
        Adopt(GameOf(config));
        return;
    }
    ShowGame();
}

void GameSession::ProbeEngineVersion()
{
    m_engineVersion = 0;
    m_communityEdition = 0;
    if (!IsConnected())
        return;
    const GameVersion game = m_game;
    int& answer = IsNewerGame(game) ? m_communityEdition : m_engineVersion;
    const std::string question = IsNewerGame(game) ? "eame \"engine_community_edition\"" : "vrsn";
    m_executor.Execute(GamePhrases(game).PrintValue(question),
                       m_guard.Wrap([&answer, game](bool ok, const std::string& reply, int errorCode) {
                           const std::vector<int> numbers =
                               ok && errorCode == 0 ? ReadNumbers(game, reply) : std::vector<int>();
                           answer = numbers.empty() ? 0 : numbers.front();
                       }));
}

bool GameSession::HasContextTags() const
{
    return m_communityEdition > 6 || (m_game == GameVersion::Creatures2 && m_engineVersion > 43);
}
