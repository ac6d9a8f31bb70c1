#pragma once

#include "connection/AsyncGameExecutor.h"
#include "connection/GameConnection.h"
#include "controller/GameData.h"
#include "controller/GameDetector.h"
#include "core/GameVersion.h"
#include "ui/BackgroundTask.h"
#include "ui/CallbackGuard.h"

#include <wx/string.h>

#include <filesystem>
#include <functional>
#include <vector>

class IAppFrame;

/// What is new about the window's game.
enum class GameNews
{
    Searched,  ///< a search for a running game has ended
    OtherGame, ///< the window is for another game now
    Connected, ///< a connection stands, to the game before or to another
};

/// The window's game: which one it is, the connection to it, and what is sent there in the background. All of it is
/// held here; the window shows it and tells its panes.
class GameSession
{
public:
    explicit GameSession(IAppFrame& frame);

    GameVersion GetGame() const { return m_game; }
    GameConnection& GetConnection() { return m_connection; }
    AsyncGameExecutor& GetExecutor() { return m_executor; }

    /// Calls a function, which must outlive this, whenever there is news.
    void Follow(std::function<void(GameNews)> follower) { m_followers.push_back(std::move(follower)); }

    /// Whether a connection stands that serves the window's current game. The one test for every command.
    bool IsConnected() const;

    /// Connects to the current game unless connected. A failure is reported in the error pane when `report` is set.
    bool EnsureConnection(bool report);

    /// Takes over a game that was reached in the background.
    void Adopt(GameVersion game);

    /// The connection stands and serves this game: the window takes it over.
    void Announce(GameVersion game);

    /// Makes the window one for this game, without connecting to it.
    void ChangeGame(GameVersion game);

    /// Tells the user that the game can't be reached, and no longer counts as connected.
    void ReportUnreachable();

    /// The command "Connect": connects in the background, or when connected brings the game's name up to date. When the
    /// current game doesn't answer, any other is looked for.
    void Connect();

    /// Looks for a running game in the background and takes over what it finds. A search under way goes on.
    void Detect();

    /// The user chose a game: brings the window in line, then connects to it in the background.
    void SelectGame(GameVersion game);

    /// Whether a connection is being made in the background.
    bool IsConnecting() const { return m_attempt.IsRunning(); }

    /// Gives up whatever is under way, and the connection. Nothing comes of it any more.
    void Disconnect();

    /// Loads command table, help, names and value tables of a game.
    void LoadGameData(GameVersion game);

    /// Reads the command table of the running engine again.
    void RefreshSyntax();

    /// Shows in the title and the status bar which game the window is for, and whether it is connected.
    void ShowGame();

    /// Reads the connected game's name again; it may tell another game of the same family.
    void RefreshGameName();

    /// Asks the connected engine what it can do. The answers come a little later.
    void ProbeEngineVersion();
    bool HasContextTags() const;
    bool IsCommunityEdition() const { return m_communityEdition > 0; }

private:
    /// Whether the connection leads to just this game, not to one of its family.
    bool IsRunning(GameVersion game) const;
    wxString DisplayName() const;
    /// Connects to the window's game without making it wait, then says whether that worked.
    void ConnectInBackground(std::function<void(bool isConnected)> then);
    void OnDetected(GameVersion found);
    /// Takes over a game, or another connection to it: title, bars, game data, editors and followers come along.
    void TakeOver(GameVersion game, GameNews news);
    void Tell(GameNews news) const;
    std::filesystem::path FindEngineFolder(GameVersion game) const;

    IAppFrame& m_frame;
    std::vector<std::function<void(GameNews)>> m_followers;
    GameVersion m_game;
    GameConnection m_connection;
    AsyncGameExecutor m_executor;
    GameData m_data;
    int m_engineVersion = 0;    ///< of Creatures 1 and 2; 0 when not known
    int m_communityEdition = 0; ///< of the newer games; 0 when not one
    CallbackGuard m_guard;
    GameDetector m_detector;
    BackgroundTask m_attempt; ///< to connect; last: ends first
};
