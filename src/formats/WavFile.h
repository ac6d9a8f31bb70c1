#pragma once

#include <wx/string.h>

#include <cstdint>
#include <optional>
#include <span>

/// What is known about a WAV file.
struct WavFile
{
    std::uint16_t encoding = 0; ///< 1 for plain samples
    std::uint16_t channels = 0;
    std::uint32_t sampleRate = 0;
    std::uint32_t byteRate = 0;
    std::uint16_t bitsPerSample = 0;

    std::uint32_t declaredSize = 0;        ///< of all samples in bytes, as the file says
    std::span<const std::uint8_t> samples; ///< what the file has of them

    /// In seconds; 0 when the file doesn't say how fast it is played.
    double GetDuration() const { return byteRate == 0 ? 0 : static_cast<double>(declaredSize) / byteRate; }
};

/// Nothing when the file isn't a WAV file, or doesn't say before its samples what they are. A damaged file may have no
/// samples.
std::optional<WavFile> ReadWav(std::span<const std::uint8_t> file);

/// A line for the user: how the sound is stored, how long it plays, and the size of its file.
wxString DescribeWav(const WavFile& wav, double seconds, const wxString& size);
