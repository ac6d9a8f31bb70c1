#include "ui/SoundPlayer.h"

#include "core/FileUtil.h"
#include "formats/WavFile.h"

#include <wx/log.h>

#include <optional>
#include <vector>

namespace {

constexpr int kPlainSamples = 1;
constexpr int kMostChannels = 2;

/// The sound in the simplest form of the format. wxWidgets understands no other, and trusts the sizes in it.
std::vector<std::uint8_t> Simplify(const WavFile& wav)
{
    using namespace FileUtil;
    constexpr std::uint32_t kFormatSize = 16;
    constexpr std::uint32_t kHeaderSize = 36;
    const int frameSize = wav.channels * wav.bitsPerSample / 8;
    const auto samples = wav.samples.first(wav.samples.size() - wav.samples.size() % frameSize);

    std::vector<std::uint8_t> file;
    file.reserve(kHeaderSize + 8 + samples.size());
    PutBytes(file, "RIFF");
    PutU32(file, static_cast<std::uint32_t>(kHeaderSize + samples.size()));
    PutBytes(file, "WAVEfmt ");
    PutU32(file, kFormatSize);
    PutU16(file, kPlainSamples);
    PutU16(file, wav.channels);
    PutU32(file, wav.sampleRate);
    PutU32(file, wav.sampleRate * frameSize);
    PutU16(file, static_cast<std::uint16_t>(frameSize));
    PutU16(file, wav.bitsPerSample);
    PutBytes(file, "data");
    PutU32(file, static_cast<std::uint32_t>(samples.size()));
    PutBytes(file, samples);
    return file;
}

bool CanPlay(const WavFile& wav)
{
    const bool hasKnownSamples = wav.bitsPerSample == 8 || wav.bitsPerSample == 16;
    return wav.encoding == kPlainSamples && wav.channels >= 1 && wav.channels <= kMostChannels && hasKnownSamples &&
           wav.sampleRate > 0 && !wav.samples.empty();
}

} // namespace

bool SoundPlayer::Play(std::span<const std::uint8_t> file)
{
    Stop();
    const std::optional<WavFile> wav = ReadWav(file);
    if (!wav || !CanPlay(*wav))
        return false;
    const std::vector<std::uint8_t> sound = Simplify(*wav);
    const wxLogNull quiet; // The caller tells of failures.
    m_sound = std::make_unique<wxSound>(sound.size(), sound.data());
    return m_sound->IsOk() && m_sound->Play();
}

void SoundPlayer::Stop()
{
    if (m_sound)
        wxSound::Stop();
    m_sound.reset();
}
