/*
 * Checks that the player turns down sound data it can't play, using small WAV files built in
 * memory, and that a well-filled one can be started and stopped.
 */
#include "ui/SoundPlayer.h"

#include "core/FileUtil.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::uint8_t> Wav(int encoding, int channels, int bits, std::size_t samples)
{
    using namespace FileUtil;
    std::vector<std::uint8_t> file;
    // The explicit length keeps the zero bytes, at which a plain literal would end.
    PutBytes(file, std::string_view("RIFF\0\0\0\0WAVEfmt ", 16));
    PutU32(file, 16);
    for (int number : {encoding, channels})
        PutU16(file, static_cast<std::uint16_t>(number));
    PutU32(file, 22'050);
    PutU32(file, 22'050);
    PutU16(file, 1);
    PutU16(file, static_cast<std::uint16_t>(bits));
    PutBytes(file, "data");
    // Claims far more data than the samples that follow, whatever their number.
    PutU32(file, 0xFFFFFFF0);
    file.resize(file.size() + samples);
    return file;
}

} // namespace

TEST(SoundPlayer, RefusesWhatTheToolkitWouldMisread)
{
    SoundPlayer player;
    EXPECT_FALSE(player.Play({}));
    EXPECT_FALSE(player.Play(Wav(17, 1, 4, 100)));
    EXPECT_FALSE(player.Play(Wav(1, 0, 8, 100)));
    EXPECT_FALSE(player.Play(Wav(1, 1, 0, 100)));
    EXPECT_FALSE(player.Play(Wav(1, 2, 16, 0)));
    player.Play(Wav(1, 2, 16, 101)); // Whether it is heard depends on the machine.
    player.Stop();
}
