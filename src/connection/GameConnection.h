#pragma once

#include "connection/Connection.h"
#include "connection/EngineInfo.h"
#include "connection/EngineTarget.h"
#include "connection/GameReply.h"

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

/// The kinds of files that agents and scripts name, each with a folder of its own.
enum class GameResourceDir : int
{
    Images,
    Sounds,
    Backgrounds,
    Genetics,
    BodyData,
    OverlayData,
    Catalogue,
    ExportedCreatures,
    ResourceFiles,
    Shaders,
};

/// Which of the newer games a machine.cfg means by its "Game Name".
GameVersion C2eGameVersionFromName(std::string_view name);

/// The handle on one running game: finds it, sends it scripts and hands back what it answers.
///
/// Used by one thread at a time; each thread has its own. Every operation that talks to the game waits for it. When
/// `stop` is requested, the waiting ends at once and all later requests fail.
class GameConnection
{
public:
    using EngineInstance = CreatureConnection::EngineInstance;

    explicit GameConnection(std::stop_token stop = {});
    ~GameConnection();
    GameConnection(const GameConnection&) = delete;
    GameConnection& operator=(const GameConnection&) = delete;

    /// Finds out which game runs and connects to it: a newer game first, then Creatures 2, then Creatures 1. `Unknown`
    /// when none answers.
    GameVersion DetectAndConnect();

    /// Connects to that game, or to another one of the same family when that is what runs: ask `GetGameVersion`.
    /// `copy` is the running copy of a newer game to use; without one, any will do. With a port, only the game there
    /// is.
    bool ConnectToGame(GameVersion game, std::optional<EngineInstance> copy = EngineTarget::Current(), int port = 0);

    /// Gets ready for that game without contacting it. False when the chosen copy is known not to run.
    bool PrepareForGame(GameVersion game, std::optional<EngineInstance> copy = EngineTarget::Current(), int port = 0);

    void Disconnect();

    /// Whether a game was connected to or prepared for. It may have gone away since.
    bool IsConnected() const { return m_connection && m_game != GameVersion::Unknown; }
    GameVersion GetGameVersion() const { return m_game; }

    /// Where the connected game takes scripts. Another connection meets the same copy again there; 0 when not
    /// connected.
    int GetPort() const { return m_connection ? m_connection->GetPort() : 0; }

    /// The connected game's name as the user knows it.
    std::string GetDisplayName() const;

    /// Sends a script, as game text, and waits for the reply, which holds no NUL bytes. False when the exchange failed:
    /// `GetLastError` then says why. True also when the game refused the script: see `errorCode`, `IsEngineRejection`
    /// and `SilentCommandFailed`.
    bool Execute(const std::string& script, std::string& reply, int& errorCode);
    std::string GetLastError() const;

    /// Whether a command that prints nothing when it works has failed, from what `Execute` gave for it.
    bool SilentCommandFailed(int errorCode, const std::string& reply) const;

    /// \name The scripts installed in the game, level by level
    /// The numbers come sorted. Nothing when the game couldn't be asked or refused, which isn't the same as none.
    /// @{
    using Numbers = std::optional<std::vector<int>>;
    Numbers GetFamilies();
    Numbers GetGenera(int family);
    Numbers GetSpecies(int family, int genus);
    Numbers GetEvents(int family, int genus, int species);

    /// The source as game text. Nothing when it couldn't be had whole; empty when there is no such script.
    std::optional<std::string> GetScript(int family, int genus, int species, int event);

    /// Removes a script from the game. On false `error`, if given, says why.
    bool DeleteScript(int family, int genus, int species, int event, std::string* error = nullptr);
    /// @}

    /// \name The same questions for those who send them themselves
    /// @{
    /// A "gids" command as the game takes it.
    static std::string ScriptoriumCmdFor(GameVersion game, const std::string& command);
    /// Asks for a script's source. For the newer games several such commands, joined by line feeds, make one request:
    /// `ReadSources` reads the reply.
    static std::string ScriptSourceCommand(GameVersion game, int family, int genus, int species, int event);
    /// Reads the reply to one `ScriptSourceCommand`. False when it isn't one.
    static bool ParseScriptSources(GameVersion game, const std::string& reply, std::vector<std::string>& scripts);
    /// Reads the reply to a "gids" command. Nothing when the game refused it.
    static Numbers ParseNumberList(GameVersion game, const std::string& reply, int errorCode);
    /// The text without "|", which Creatures 2 puts into its replies.
    static std::string StripPipes(std::string text);
    /// @}

    /// The existing folders that the chosen copy's machine.cfg names for a key such as "Catalogue Directory", the main
    /// one first. Needs no connection.
    static std::vector<std::filesystem::path> ReadMachineDirectories(std::string_view key);

    /// Finds the connected game's file of that name, given as game text. On false `path` stays as it was.
    bool ResolveGameResourceFile(std::string_view name, GameResourceDir dir, std::filesystem::path& path) const;

private:
    /// Makes the transport. `port` as for `ConnectToGame`; `timeoutMs` for replies, 0 for the usual one.
    bool Prepare(GameVersion game, const std::optional<EngineInstance>& copy, int port, int timeoutMs);
    /// What the connected newer game calls itself.
    std::string GetEngineName() const;
    bool DetectNewerGame();
    bool DetectOlderGame(GameVersion game);
    Numbers ListNumbers(const std::string& command);
    std::vector<std::filesystem::path> FindResourceDirectories(GameResourceDir dir) const;

    std::stop_token m_stop;
    std::unique_ptr<CreatureConnection::IConnection> m_connection;
    GameVersion m_game = GameVersion::Unknown;
    CreatureConnection::ConnectionType m_type = CreatureConnection::ConnectionType::Default;
    std::filesystem::path m_machineCfg; ///< of the chosen copy; empty when none was chosen
    mutable std::map<GameResourceDir, std::vector<std::filesystem::path>> m_resourceDirectories;
};
