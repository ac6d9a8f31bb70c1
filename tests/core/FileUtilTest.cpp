#include "core/FileUtil.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

namespace fs = std::filesystem;

struct FileUtilTest : testing::Test
{
    TemporaryFolder folder;
    wxString error;

    wxString Path(const fs::path& name) const { return FileUtil::FromNativePath(folder.Path() / name); }
    bool Write(const fs::path& name, std::string_view text)
    {
        return FileUtil::AtomicWrite(Path(name), FileUtil::AsBytes(text), error);
    }
    std::size_t CountEntries() const
    {
        return static_cast<std::size_t>(std::distance(fs::directory_iterator(folder.Path()), {}));
    }
};

TEST_F(FileUtilTest, ReadsJustTheBytesOfAFile)
{
    folder.Write("a", "new");
    folder.Write("empty", "");
    std::vector<std::uint8_t> buffer(100, 'x');
    ASSERT_TRUE(FileUtil::ReadFile(Path("a"), buffer, error));
    EXPECT_EQ(FileUtil::AsText(buffer), "new");
    ASSERT_TRUE(FileUtil::ReadFile(Path("empty"), buffer, error));
    EXPECT_TRUE(buffer.empty());
}

TEST_F(FileUtilTest, RefusesToReadWhatIsNoFile)
{
    ASSERT_EQ(mkfifo((folder.Path() / "pipe").c_str(), 0600), 0);
    std::vector<std::uint8_t> buffer;
    for (const char* name : {"missing", "pipe", "."}) {
        EXPECT_FALSE(FileUtil::ReadFile(Path(name), buffer, error));
        EXPECT_EQ(error, "Failed to open file: " + Path(name));
    }
}

TEST_F(FileUtilTest, RefusesToReadWhatIsTooLarge)
{
    fs::resize_file(folder.Write("huge", ""), FileUtil::kMaxFileSize + 1);
    std::vector<std::uint8_t> buffer;
    EXPECT_FALSE(FileUtil::ReadFile(Path("huge"), buffer, error));
    EXPECT_EQ(error, "The file is larger than 256 MB");

    folder.Write("a", "text");
    EXPECT_TRUE(FileUtil::ReadFile(Path("a"), buffer, error, 4));
    EXPECT_FALSE(FileUtil::ReadFile(Path("a"), buffer, error, 3));
}

TEST_F(FileUtilTest, RunningOutOfMemoryIsAReadError)
{
    EXPECT_FALSE(FileUtil::ReadWithinMemory(error, []() -> bool { throw std::bad_alloc(); }));
    EXPECT_EQ(error, "Failed to read file data");
}

TEST(FileUtil, SaysOnceWhyAFileCantBeOpened)
{
    EXPECT_EQ(FileUtil::OpenFailure("/a.cos", "Failed to open file: /a.cos"), "Failed to open: /a.cos");
    EXPECT_EQ(FileUtil::OpenFailure("/a.cos", "The file is too old"), "Failed to open: /a.cos: The file is too old");
}

TEST_F(FileUtilTest, WritesANewFileAndReplacesAnOldOne)
{
    ASSERT_TRUE(Write("a.cos", "first")) << error;
    ASSERT_TRUE(Write("a.cos", "")) << error;
    EXPECT_EQ(folder.Read("a.cos"), "");
    ASSERT_TRUE(Write("a.cos", "second")) << error;
    EXPECT_EQ(folder.Read("a.cos"), "second");
    EXPECT_EQ(CountEntries(), 1u);
}

TEST_F(FileUtilTest, LeavesTheUsersOtherFilesAlone)
{
    folder.Write("a.cos.tmp", "the user's own");
    ASSERT_TRUE(Write("a.cos", "text"));
    EXPECT_EQ(folder.Read("a.cos.tmp"), "the user's own");
}

TEST_F(FileUtilTest, KeepsAFilePrivate)
{
    ASSERT_EQ(chmod(folder.Write("secret", "old").c_str(), 0600), 0);
    ASSERT_TRUE(Write("secret", "new"));
    EXPECT_EQ(fs::status(folder.Path() / "secret").permissions(), fs::perms(0600));
}

TEST_F(FileUtilTest, SavesThroughLinks)
{
    folder.Write("real/script.cos", "old");
    fs::create_symlink("real/script.cos", folder.Path() / "link0");
    for (int i = 1; i < 40; ++i)
        fs::create_symlink("link" + std::to_string(i - 1), folder.Path() / ("link" + std::to_string(i)));

    ASSERT_TRUE(Write("link38", "new")) << error; // 39 links
    EXPECT_EQ(folder.Read("real/script.cos"), "new");
    EXPECT_TRUE(fs::is_symlink(folder.Path() / "link0"));

    EXPECT_FALSE(Write("link39", "newer"));
    EXPECT_EQ(error, "Too many symbolic links while saving: " + Path("link39"));
    EXPECT_EQ(folder.Read("real/script.cos"), "new");
}

TEST_F(FileUtilTest, LeavesNothingBehindWhenItCantWrite)
{
    EXPECT_FALSE(Write("missing/a.cos", "text"));
    EXPECT_TRUE(error.StartsWith("Failed to create temp file: " + Path("missing/a.cos"))) << error;

    fs::create_directory(folder.Path() / "folder");
    EXPECT_FALSE(Write("folder", "text"));
    EXPECT_EQ(error, "Failed to rename temp file to: " + Path("folder"));
    EXPECT_EQ(CountEntries(), 1u);
}

TEST(FileUtil, DecodesUtf8OrElseLatin1)
{
    const wxString e = wxString(wxUniChar(0xE9));
    EXPECT_EQ(FileUtil::DecodeUtf8OrLatin1("\xE9", 1), e);
    EXPECT_EQ(FileUtil::DecodeUtf8OrLatin1("\xC3\xA9", 2), e);
    EXPECT_EQ(FileUtil::DecodeUtf8OrLatin1("", 0), "");
}

TEST(FileUtil, NamesByteSizes)
{
    const std::pair<std::uint64_t, const char*> cases[] = {
        {0, "0 bytes"},       {1, "1 byte"},     {1023, "1023 bytes"}, {1024, "1 KB"},
        {1075, "1 KB"},       {1076, "1.1 KB"},  {1536, "1.5 KB"},     {10239, "10 KB"},
        {1048575, "1024 KB"}, {1048576, "1 MB"}, {5368709120, "5 GB"}, {1ull << 50, "1024 TB"}};
    for (const auto& [count, text] : cases)
        EXPECT_EQ(FileUtil::FormatByteSize(count), text);
}

TEST(FileUtil, KnowsPlainFileNames)
{
    for (const char* name : {"a.cos", "..a", "My Agent.agents"})
        EXPECT_TRUE(FileUtil::IsPlainFileName(name)) << name;
    for (const char* name : {"", ".", "..", "a/b", "/a", "..\\a"})
        EXPECT_FALSE(FileUtil::IsPlainFileName(name)) << name;
    EXPECT_FALSE(FileUtil::IsPlainFileName({"a\0b", 3}));
}
