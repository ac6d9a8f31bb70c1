#include "controller/GameSession.h"

#include "connection/AsyncGameExecutor.h"
#include "connection/GameConnection.h"
#include "core/ProjectInfo.h"
#include "ui/IAppFrame.h"
#include "ui/MenuBuilder.h"

#include <wx/frame.h>
#include <wx/utils.h>

GameSession::GameSession(IAppFrame& frame) : m_frame(frame) {}

bool GameSession::IsConnected() const
{
    const GameConnection& connection = m_frame.GetConnection();
    return connection.IsConnected() && IsSameGameFamily(connection.GetGameVersion(), m_frame.GetGameVersion());
}

wxString GameSession::DescribeConnection() const
{
    return IsConnected() ? "Connected: " + wxString::FromUTF8(m_frame.GetConnection().GetDisplayName())
                         : wxString("Disconnected");
}

void GameSession::ShowGame()
{
    const wxString name = IsConnected() ? wxString::FromUTF8(m_frame.GetConnection().GetDisplayName())
                                        : wxString(GameVersionDisplayName(m_frame.GetGameVersion()));
    m_frame.GetFrame()->SetTitle(ProjectInfo::kTitle + (" - " + name));
    if (wxStatusBar* status = m_frame.GetFrame()->GetStatusBar())
        status->SetStatusText(GameVersionDisplayName(m_frame.GetGameVersion()), 2);
}

bool GameSession::EnsureConnection(bool)
{
    return IsConnected();
}

void GameSession::Connect() {}

void GameSession::LoadGameData(GameVersion) {}

void GameSession::LoadCatalogueData(GameVersion) {}

void GameSession::RefreshSyntax() {}

void GameSession::SelectGame(GameVersion) {}

void GameSession::OnGameChanged(GameVersion version)
{
    ShowGame();
    LoadGameData(version);
    m_frame.ReLexAllEditors();
    MenuBuilder::UpdateBarsForGame(*m_frame.GetFrame(), version);
    if (IsConnected())
        ProbeEngineVersion();
}

void GameSession::OnConnectionEstablished(GameVersion version)
{
    OnGameChanged(version);
}

void GameSession::RefreshGameName() {}

void GameSession::ProbeEngineVersion() {}

void GameSession::KeepEngineSyntax(GameVersion, const std::string&) {}
