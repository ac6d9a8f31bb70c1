#include "connection/GameConnection.h"

#include "caos/CAOSToken.h"
#include "core/TextUtil.h"

#include <algorithm>

using namespace CreatureConnection;

namespace {

constexpr int kProbeTimeout = 1000;
constexpr const char* kBridgeProbe = "dde: putv 1";

std::string ConfiguredName(GameVersion game)
{
    return game == GameVersion::Creatures3 ? "Docking Station" : GameVersionDisplayName(game);
}

bool IsKnownNotToRun(const std::optional<EngineInstance>& copy)
{
    return copy && copy->port <= 0;
}

/// An event script as the newer games want it: the header on a line of its own, the body, and "endm" on the last line.
/// Any other script stays as it is.
std::string RequestFor(const std::string& script)
{
    const std::vector<CAOSToken> tokens = TokenizeCode(script);
    constexpr std::size_t headerSize = 5;
    if (tokens.size() < headerSize || !tokens[0].IsWord("scrp"))
        return script;

    std::string request = "scrp";
    for (std::size_t i = 1; i < headerSize; ++i) {
        if (tokens[i].kind != CAOSToken::Number)
            return script;
        request.append(" ").append(tokens[i].text);
    }

    const CAOSToken& last = tokens.back();
    const bool ended = tokens.size() > headerSize && last.IsWord("endm");
    const std::size_t from = tokens[headerSize - 1].End();
    const std::size_t to = ended ? last.offset : script.size();
    request.append("\n").append(Trim(std::string_view(script).substr(from, to - from), " \t\r\n,"));
    return ended ? request + "\nendm" : request;
}

} // namespace

GameVersion C2eGameVersionFromName(std::string_view name)
{
    if (name.find("Village") != std::string_view::npos)
        return GameVersion::CreaturesVillage;
    if (name.find("Sea-Monkeys") != std::string_view::npos || name.find("Sea Monkeys") != std::string_view::npos)
        return GameVersion::SeaMonkeys;
    return GameVersion::Creatures3;
}

GameConnection::GameConnection(std::stop_token stop) : m_stop(std::move(stop)) {}

GameConnection::~GameConnection()
{
    Disconnect();
}

void GameConnection::Disconnect()
{
    if (m_connection)
        m_connection->Disconnect();
    m_connection.reset();
    m_game = GameVersion::Unknown;
    m_type = ConnectionType::Default;
    m_machineCfg.clear();
    m_resourceDirectories.clear();
}

GameVersion GameConnection::DetectAndConnect()
{
    if (DetectNewerGame() || DetectOlderGame(GameVersion::Creatures2) || DetectOlderGame(GameVersion::Creatures1))
        return m_game;
    Disconnect();
    return GameVersion::Unknown;
}

bool GameConnection::DetectNewerGame()
{
    if (!Prepare(GameVersion::Creatures3, EngineTarget::Current(), 0, kProbeTimeout) ||
        !m_connection->ConnectWithRetry(1, 200))
        return false;
    std::string reply;
    int errorCode = 0;
    if (!m_connection->Execute("outs \"c3ds\"", reply, errorCode) || errorCode != 0 ||
        reply.find("c3ds") == std::string::npos)
        return false;
    m_game = C2eGameVersionFromName(GetEngineName());
    return true;
}

bool GameConnection::DetectOlderGame(GameVersion game)
{
    std::string reply;
    int errorCode = 0;
    return Prepare(game, std::nullopt, 0, kProbeTimeout) && m_connection->ConnectWithRetry(1, 200) &&
           m_connection->Execute(kBridgeProbe, reply, errorCode) && errorCode == 0;
}

bool GameConnection::ConnectToGame(GameVersion game, std::optional<EngineInstance> copy, int port)
{
    if (!PrepareForGame(game, std::move(copy), port))
        return false;
    if (!m_connection->ConnectWithRetry(3, 500)) {
        Disconnect();
        return false;
    }
    if (IsNewerGame(game))
        m_game = C2eGameVersionFromName(GetEngineName());
    return true;
}

bool GameConnection::PrepareForGame(GameVersion game, std::optional<EngineInstance> copy, int port)
{
    return Prepare(game, copy, port, 0);
}

bool GameConnection::Prepare(GameVersion game, const std::optional<EngineInstance>& copy, int port, int timeout)
{
    Disconnect();
    const bool newer = IsNewerGame(game);
    if (game == GameVersion::Unknown || (newer && IsKnownNotToRun(copy)))
        return false;

    m_connection = CreateConnection(newer ? ConnectionType::Default : ConnectionType::C1C2Socket, m_stop);
    ConnectionConfig config = m_connection->GetConfig();
    if (timeout > 0)
        config.timeoutMs = timeout;
    if (newer) {
        config.gameName = ConfiguredName(game);
        if (copy) {
            EngineTarget::ApplyTo(config, *copy);
            m_machineCfg = copy->machineCfgPath;
        }
    } else {
        config.wantedGame = game == GameVersion::Creatures2 ? 2 : 1;
    }
    if (port > 0) {
        config.port = port;
        config.fixedPort = true;
    }
    m_connection->SetConfig(config);
    m_type = m_connection->GetInfo().type;
    m_game = game;
    return true;
}

bool GameConnection::Execute(const std::string& script, std::string& reply, int& errorCode)
{
    if (!m_connection)
        return false;
    return m_connection->Execute(IsNewerGame(m_game) ? RequestFor(script) : script, reply, errorCode);
}

std::string GameConnection::GetLastError() const
{
    return m_connection ? m_connection->GetInfo().lastError : std::string();
}

bool GameConnection::SilentCommandFailed(int errorCode, const std::string& reply) const
{
    if (errorCode != 0)
        return true;
    return m_type == ConnectionType::Socket && IsNewerGame(m_game) && !TrimReply(reply).empty();
}

std::string GameConnection::GetEngineName() const
{
    if (!m_machineCfg.empty())
        return EngineInfo::GetGameName(m_machineCfg);
    const ConnectionConfig config = m_connection->GetConfig();
    if (!config.nameIsDefault)
        return config.gameName;

    // Looked up afresh: the game may have been started a moment ago.
    const std::vector<EngineInstance> copies = EngineInfo::EnumerateEngines();
    auto copy = std::ranges::find(copies, config.port, &EngineInstance::port);
    if (copy == copies.end())
        copy = std::ranges::find_if(copies, &EngineInstance::available);
    return copy == copies.end() ? EngineInfo::GetGameName({}) : copy->name;
}

std::string GameConnection::GetDisplayName() const
{
    return IsNewerGame(m_game) ? GetEngineName() : GameVersionDisplayName(m_game);
}
