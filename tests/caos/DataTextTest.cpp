/*
 * Checks that bytes in several encodings come out as UTF-8, and that ReadDataText returns nothing
 * for what isn't a regular file of sensible size.
 */
#include "caos/DataText.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace std::string_literals;

TEST(DataText, ReadsEveryEncodingAsUtf8)
{
    struct Case
    {
        std::string bytes;
        std::string text;
    };
    // Bytes that aren't valid UTF-8 are read as Windows-1252, where 80 is the euro sign. Literals
    // are split before the 4, which an escape would otherwise take in.
    const Case cases[] = {
        {"", ""},
        {"4|Pok\xC3\xA9", "4|Pok\xC3\xA9"},
        {"\xEF\xBB\xBF"s
         "4|Pok\xC3\xA9",
         "4|Pok\xC3\xA9"},
        {"4|Pok\xE9 \x80", "4|Pok\xC3\xA9 \xE2\x82\xAC"},
        {"\xFF\xFE"
         "4\0|\0\xE9\0"s,
         "4|\xC3\xA9"},
        {"\xFE\xFF\0"
         "4\0|\0\xE9"s,
         "4|\xC3\xA9"},
        {"a\0b"s, "a\0b"s},
    };
    for (const Case& c : cases)
        EXPECT_EQ(DecodeDataText(c.bytes), c.text);
}

TEST(DataText, ReadsRegularFilesOfSaneSizeOnly)
{
    // This device never ends, so reading it to the end would never return.
    EXPECT_FALSE(ReadDataText("/dev/zero"));
    EXPECT_FALSE(ReadDataText(std::filesystem::temp_directory_path()));
    EXPECT_FALSE(ReadDataText("/no/such/file"));
    EXPECT_TRUE(ReadDataText(VELK_SOURCE_DIR "/data/c1/chemicals.txt"));

    const TemporaryFolder folder;
    const std::filesystem::path huge = folder.Write("huge.catalogue", "");
    // Gives the file a size of 20 MiB without writing any data.
    std::filesystem::resize_file(huge, 20 << 20);
    EXPECT_FALSE(ReadDataText(huge));
}
