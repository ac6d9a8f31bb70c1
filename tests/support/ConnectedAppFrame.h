#pragma once

#include "connection/EngineTarget.h"
#include "support/EditorAppFrame.h"
#include "support/StandInGame.h"

/// A main window that is connected to a game, which has the sample world.
class ConnectedAppFrame : public EditorAppFrame
{
public:
    ConnectedAppFrame()
    {
        syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        CreatureConnection::EngineInstance copy;
        copy.port = standIn.Port();
        EngineTarget::Select(copy);
        connection.ConnectToGame(game);
        executor.ConfigureForGame(game);
        standIn.ForgetRequests();
    }
    ~ConnectedAppFrame() override { EngineTarget::Clear(); }

    void WhenConnected(std::function<void()> then, std::function<void(NotSent)> otherwise) override
    {
        if (connection.IsConnected())
            then();
        else if (otherwise)
            otherwise(whyNotSent);
    }

    StandInGame standIn{GameVersion::Creatures3};
    NotSent whyNotSent = NotSent::Unreachable; ///< as long as the game isn't connected
};
