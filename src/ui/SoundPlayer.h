#pragma once

#include <wx/sound.h>

#include <cstdint>
#include <memory>
#include <span>

/// Plays one sound at a time, from memory.
class SoundPlayer
{
public:
    SoundPlayer() = default;
    ~SoundPlayer() { Stop(); }
    SoundPlayer(const SoundPlayer&) = delete;
    SoundPlayer& operator=(const SoundPlayer&) = delete;

    /// Begins to play a WAV file; what played before ends. False when it isn't one that can be played.
    bool Play(std::span<const std::uint8_t> file);
    void Stop();

private:
    std::unique_ptr<wxSound> m_sound;
};
