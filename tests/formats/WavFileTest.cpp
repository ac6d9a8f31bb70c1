#include "formats/WavFile.h"

#include "ByteBuilder.h"

#include <gtest/gtest.h>

namespace {

std::string Chunk(const char* id, const std::string& data)
{
    return id + U32(static_cast<std::uint32_t>(data.size())) + data;
}

/// Stereo, 22,050 times 16 bits a second.
const std::string kFormat = Chunk("fmt ", U16(1) + U16(2) + U32(22'050) + U32(88'200) + U16(4) + U16(16));

std::string Wav(const std::string& chunks)
{
    return "RIFF" + U32(0) + "WAVE" + chunks + std::string(44, '\0');
}

std::optional<WavFile> Read(const std::string& file)
{
    return ReadWav(FileUtil::AsBytes(file));
}

} // namespace

TEST(WavFile, TellsHowTheSamplesArePlayed)
{
    const std::string file = Wav(Chunk("LIST", "odd") + '\0' + kFormat + "data" + U32(44'100) + "samples");
    const std::optional<WavFile> wav = Read(file);
    ASSERT_TRUE(wav);
    EXPECT_EQ(wav->encoding, 1);
    EXPECT_EQ(wav->channels, 2);
    EXPECT_EQ(wav->sampleRate, 22'050u);
    EXPECT_EQ(wav->bitsPerSample, 16);
    EXPECT_EQ(wav->GetDuration(), 0.5);
    EXPECT_TRUE(FileUtil::AsText(wav->samples).starts_with("samples"));
    EXPECT_EQ(wav->samples.size(), 7u + 44u) << "More than the file has";
}

TEST(WavFile, IsNothingWithoutAFormatBeforeTheSamples)
{
    EXPECT_FALSE(Read(Wav("data" + U32(4) + "1234" + kFormat)));
    EXPECT_FALSE(Read(Wav("fmt " + U32(15))));
    EXPECT_FALSE(Read("RIFF" + U32(0) + "AVI " + kFormat + std::string(20, '\0')));
    EXPECT_FALSE(Read(("RIFF" + U32(0) + "WAVE" + kFormat).substr(0, 43)));
}

TEST(WavFile, HasNoLengthWhenItsChunksRunPastItsEnd)
{
    const std::optional<WavFile> wav = Read(Wav(kFormat + "junk" + U32(0xFFFFFFFF)));
    ASSERT_TRUE(wav);
    EXPECT_EQ(wav->GetDuration(), 0);
    EXPECT_TRUE(wav->samples.empty());
}
