#pragma once

#include "core/GameVersion.h"

#include <wx/string.h>

#include <string>

class IAppFrame;

/// Keeps the window in touch with the game that the user chose, and loads what the program knows about that game.
class GameSession
{
public:
    explicit GameSession(IAppFrame& frame);

    /// Whether a connection stands that serves the window's current game. The one test for every command.
    bool IsConnected() const;

    /// Connects to the current game unless connected. A failure is reported in the error pane when `report` is set.
    bool EnsureConnection(bool report);

    /// The command "Connect": connects, or when connected brings the game's name up to date. When no game answers, it
    /// is looked for in the background.
    void Connect();

    /// Loads command table, reference, names and value tables of a game. A table that can't be read leaves the one of
    /// the same game in place.
    void LoadGameData(GameVersion version);

    /// Loads the names that the running game's catalogues give.
    void LoadCatalogueData(GameVersion version);

    /// Reads the command table of the running engine again.
    void RefreshSyntax();

    /// The user chose a game: connects to it and brings the window in line.
    void SelectGame(GameVersion version);

    /// \name The controller's part when the window has taken over another game
    /// Title, bars, game data and editors follow.
    /// @{
    void OnGameChanged(GameVersion version);
    void OnConnectionEstablished(GameVersion version);
    /// @}

    /// Puts the game's name into the title and the status bar.
    void ShowGame();

    /// What the status bar says about the connection.
    wxString DescribeConnection() const;

    /// Reads the connected game's name again; it may tell another game of the same family.
    void RefreshGameName();

    /// Asks the connected engine what it can do.
    void ProbeEngineVersion();
    int EngineVersion() const { return m_engineVersion; }       ///< Creatures 1 and 2; 0 when not known
    int CommunityEdition() const { return m_communityEdition; } ///< the newer games; 0 when not one

private:
    void KeepEngineSyntax(GameVersion version, const std::string& engineFolder);

    IAppFrame& m_frame;
    int m_engineVersion = 0;
    int m_communityEdition = 0;
    GameVersion m_loadedGame = GameVersion::Unknown;
};
