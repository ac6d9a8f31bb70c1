#pragma once

#include "connection/EngineInfo.h"
#include "core/GameVersion.h"

#include <chrono>
#include <span>
#include <string>

/// A command that a running copy of a game must still hear before the program turns away from it. Without the command,
/// that game's world would stay frozen, for instance.
struct LastWord
{
    GameVersion game = GameVersion::Unknown;
    CreatureConnection::EngineInstance copy;
    std::string script; ///< as game text
};

/// Sends the commands, one after the other, each to just its copy and to no other. Takes no more than `time` in all: a
/// game that is busy finds them when it has time again.
void Say(std::span<const LastWord> words, std::chrono::milliseconds time);
