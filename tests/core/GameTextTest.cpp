#include "core/GameText.h"

#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

wxString Text(std::initializer_list<wchar_t> characters)
{
    return wxString(std::wstring(characters));
}

} // namespace

TEST(GameText, KeepsEveryByte)
{
    std::string bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += static_cast<char>(byte);
    std::string encoded;
    ASSERT_TRUE(EncodeGameText(DecodeGameText(bytes), encoded));
    EXPECT_EQ(encoded, bytes);
    EXPECT_EQ(DecodeGameText("\x80\x81\x9F\xE9"), Text({0x20AC, 0x81, 0x178, 0xE9}));
}

TEST(GameText, NamesWhatTheGamesCantStore)
{
    std::string bytes = "before";
    wxString unmappable;
    // A character beyond 16 bits may come as one or as a pair of halves.
    EXPECT_FALSE(EncodeGameText(Text({'a', 0x3B1, 0xD83D, 0xDE00, 0x80, 0x3B1}), bytes, &unmappable));
    EXPECT_EQ(bytes, "before");
    EXPECT_EQ(unmappable, Text({0x3B1, 0x1F600, 0x80}));
    EXPECT_EQ(UnmappableGameTextMessage(Text({0x3B1, 0x1F600})),
              "Remove or replace these characters before continuing. Creatures can't store them: \"" + Text({0x3B1}) +
                  "\" (U+03B1), \"" + Text({0x1F600}) + "\" (U+1F600).");
}

TEST(GameText, DecodesFilesByTheirMark)
{
    const std::pair<std::string, wxString> cases[] = {{"\xC3\xA9", Text({0xC3, 0xA9})}, // no mark: game text
                                                      {"\xEF\xBB\xBF\xC3\xA9", Text({0xE9})},
                                                      {"\xEF\xBB\xBF\xE9", Text({0xE9})}, // the mark lies
                                                      {"\xEF\xBB\xBF\xF4\x90\x81\x81", Text({0xF4, 0x90, 0x81, 0x81})},
                                                      {"\xEF\xBB\xBF", ""},
                                                      {std::string("\xFF\xFE\xE9\0", 4), Text({0xE9})},
                                                      {std::string("\xFE\xFF\0\xE9", 4), Text({0xE9})},
                                                      {"\xFF\xFE\x3D\xD8", Text({0xFFFD})},
                                                      {std::string("\xFF\xFE\x3D\xD8\x00\xDE", 6), Text({0x1F600})},
                                                      {std::string("\xFF\xFE\x3D\xD8\x41\0", 6), Text({0xFFFD, 'A'})},
                                                      {std::string("\xFF\xFE\x41\0\x42", 5), Text({'A', 0xFFFD})},
                                                      {"\xFF\xFE", ""},
                                                      {"", ""}};
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(DecodeGameTextFile(bytes), text) << testing::PrintToString(bytes);
}

TEST(GameText, DecodesDamagedFiles)
{
    ReadMutations(
        {std::string("\xFF\xFE\x3D\xD8\x00\xDE\x41\0", 8), "\xFE\xFF\xD8\x3D\xDE\x01", "\xEF\xBB\xBF\xC3\xA9"},
        [](std::string_view bytes) { EXPECT_LE(DecodeGameTextFile(bytes).length(), bytes.size()); });
}

TEST(GameText, WritesFilesWholeOrNotAtAll)
{
    const TemporaryFolder folder;
    const wxString path = wxString::FromUTF8((folder.Path() / "a.cos").string());
    wxString error;
    ASSERT_TRUE(WriteGameTextFile(path, "one\r\n" + Text({0x20AC}), error)) << error;
    EXPECT_EQ(folder.Read("a.cos"), "one\r\n\x80");

    EXPECT_FALSE(WriteGameTextFile(path, "one\ntwo " + Text({0x3B1}), error));
    EXPECT_EQ(error, "a.cos has characters that Creatures can't use, first on line 2: \"" + Text({0x3B1}) +
                         "\" (U+03B1). Remove or replace them, then try again.");
    wxString text = "before";
    ASSERT_TRUE(ReadGameTextFile(path, text, error));
    EXPECT_EQ(text, "one\r\n" + Text({0x20AC}));
    EXPECT_FALSE(ReadGameTextFile(path + "x", text, error));
    EXPECT_EQ(text, "one\r\n" + Text({0x20AC}));
}
