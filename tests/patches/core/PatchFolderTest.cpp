#include "patches/core/PatchFolder.h"

#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace PatchFolder;

namespace {

TEST(PatchFolder, IsKnownByItsName)
{
    for (const char* folder : {"/c2/World Patches", "/c2/world patches/", "WORLD PATCHES"})
        EXPECT_TRUE(IsPatchFolder(folder)) << folder;
    for (const char* folder : {"", "/", "/c2/World Patches/old", "/c2/My World Patches"})
        EXPECT_FALSE(IsPatchFolder(folder)) << folder;
}

TEST(PatchFolder, HoldsPatchesAndCaosSources)
{
    TemporaryFolder folder;
    for (const char* name : {"01_fix.PATCH", "notes.txt", "b.Cos", "c.cos.bak", ".d.patch", "x.patch/y.patch"})
        folder.Write(name, std::string(name) + "\r\n\xE9");
    std::filesystem::create_symlink("nowhere", folder.Path() / "e.patch");

    std::vector<std::pair<std::string, std::string>> files;
    for (const FolderFile& file : ReadFolder(wxString::FromUTF8(folder.Path().string())))
        files.emplace_back(file.name, file.text);
    EXPECT_THAT(files, testing::UnorderedElementsAre(std::pair("01_fix.PATCH", "01_fix.PATCH\r\n\xE9"),
                                                     std::pair("b.Cos", "b.Cos\r\n\xE9"),
                                                     std::pair(".d.patch", ".d.patch\r\n\xE9")));
    EXPECT_TRUE(ReadFolder("/no/such/folder").empty());
}

TEST(PatchFolder, RunsFilesByNumberThenName)
{
    const std::pair<const char*, const char*> ordered[] = {
        {"2_a.patch", "10_a.patch"},
        {"10_a.patch", "10_b.cos"},
        {"010_x.patch", "10_x.patch"},
        {"99_z.patch", "a.patch"},
        {"B.patch", "a.patch"},
        {"patch", "patch2"},
        {"000_b.patch", "1_a.patch"},
        {"9_a", "18446744073709551617_a"},
        {"\xF0\x9F\x98\x80", "\xEF\xBF\xBD"}, // a surrogate pair sorts before U+FFFD
        {"\x80\xC3", "\xC4\x80"},             // bytes that aren't UTF-8 count as themselves
    };
    for (const auto& [first, second] : ordered) {
        EXPECT_TRUE(RunsBefore(first, second)) << first;
        EXPECT_FALSE(RunsBefore(second, first)) << first;
    }
    EXPECT_FALSE(RunsBefore("1_a", "1_a"));
    EXPECT_EQ(NumberValue("007_fix.patch"), "7");
    EXPECT_EQ(NumberValue("000.cos"), "0");
    EXPECT_EQ(NumberValue("_1.patch"), "");
}

TEST(PatchFolder, MakesFileNamesOfTitles)
{
    EXPECT_EQ(Slug("Fix the Norn's eating!"), "fix_the_norn_s_eating");
    EXPECT_EQ(Slug(wxString::FromUTF8("  \xC3\x84!? ")), "");
    EXPECT_EQ(Slug(wxString('A', 50)), wxString('a', 40));
    EXPECT_EQ(Slug(wxString('a', 39) + " b"), wxString('a', 39));
}

} // namespace
