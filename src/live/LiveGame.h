#pragma once

#include "connection/GameConnection.h"
#include "ui/IAppFrame.h"

/// Whether a game has the commands that the live views ask with.
constexpr bool HasDebugCommands(GameVersion game)
{
    return game == GameVersion::Creatures2 || IsNewerGame(game);
}

/// Whether there is such a game to ask.
inline bool HasLiveGame(IAppFrame& frame)
{
    return frame.GetConnection().IsConnected() && HasDebugCommands(frame.GetGameVersion());
}
