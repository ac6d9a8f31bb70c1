#pragma once

#include "controller/GameData.h"
#include "core/GameVersion.h"
#include "ui/BackgroundTask.h"
#include "ui/CallbackGuard.h"

#include <wx/string.h>

#include <filesystem>
#include <functional>

class IAppFrame;

/// Keeps the window in touch with the game that the user chose.
class GameSession
{
public:
    explicit GameSession(IAppFrame& frame);

    /// Whether a connection stands that serves the window's current game. The one test for every command.
    bool IsConnected() const;

    /// Connects to the current game unless connected. A failure is reported in the error pane when `report` is set.
    bool EnsureConnection(bool report);

    /// Takes over a game that was reached in the background.
    void Adopt(GameVersion game);

    /// Tells everyone that the connection stands, and which game it serves.
    void Announce(GameVersion game);

    /// Tells the user that the game can't be reached, and no longer counts as connected.
    void ReportUnreachable();

    /// The command "Connect": connects in the background, or when connected brings the game's name up to date. When the
    /// current game doesn't answer, any other is looked for.
    void Connect();

    /// The user chose a game: brings the window in line, then connects to it in the background.
    void SelectGame(GameVersion game);

    /// Whether a connection is being made in the background.
    bool IsConnecting() const { return m_attempt.IsRunning(); }

    /// Gives up connecting in the background; nothing comes of it any more. Another game or another connection of the
    /// window does so too.
    void StopConnecting() { m_attempt.Cancel(); }

    /// The controller's part when the window has taken over another game, or another connection: title, bars, game data
    /// and editors follow.
    void OnGameChanged(GameVersion game);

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
    int EngineVersion() const { return m_engineVersion; }       ///< Creatures 1 and 2; 0 when not known
    int CommunityEdition() const { return m_communityEdition; } ///< the newer games; 0 when not one

private:
    /// Whether the connection leads to just this game, not to one of its family.
    bool IsRunning(GameVersion game) const;
    wxString DisplayName() const;
    /// Connects to the window's game without making it wait, then says whether that worked.
    void ConnectInBackground(std::function<void(bool isConnected)> then);
    void Disconnect();
    std::filesystem::path FindEngineFolder(GameVersion game) const;

    IAppFrame& m_frame;
    GameData m_data;
    int m_engineVersion = 0;
    int m_communityEdition = 0;
    CallbackGuard m_guard;
    BackgroundTask m_attempt; ///< to connect; last: ends first
};
