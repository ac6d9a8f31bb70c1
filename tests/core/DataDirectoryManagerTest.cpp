#include "core/DataDirectoryManager.h"

#include "core/FileUtil.h"
#include "core/Installation.h"
#include "support/PrivateHome.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

struct DataDirectoryManagerTest : testing::Test
{
    PrivateHome home;
    const fs::path own = ".local/share/Velk/data";

    wxString In(const fs::path& path) const { return FileUtil::FromNativePath(home.Path() / path); }
    bool Has(const fs::path& path) const { return fs::exists(home.Path() / path); }
    void RemoveStale(const std::set<std::string, std::less<>>& earlier = {})
    {
        DataDirectoryManager::RemoveStaleFiles(
            home.Path() / own, [this](const wxString& game) { return In("shipped") + "/" + game; }, earlier);
    }
};

TEST_F(DataDirectoryManagerTest, PrefersTheUsersOwnFile)
{
    const wxString shipped = FileUtil::FromNativePath(Installation::ProgramFolder()) + "/data/c3/caos.syntax";
    EXPECT_EQ(DataDirectoryManager::FindDataFile(GameVersion::Creatures3, "caos.syntax"), shipped);
    home.Write(own / "c3/caos.syntax", "mine");
    EXPECT_EQ(DataDirectoryManager::FindDataFile(GameVersion::Creatures3, "caos.syntax"), In(own / "c3/caos.syntax"));
    EXPECT_TRUE(DataDirectoryManager::FindDataFile(static_cast<GameVersion>(9), "x").EndsWith("/data/c1/x"));
    EXPECT_EQ(DataDirectoryManager::FindBundledDataDirectory("c9"), "");
}

TEST_F(DataDirectoryManagerTest, KeepsTheGamesOwnTables)
{
    home.Write("engine/caos.syntax", "from the game");
    fs::create_directory(home.Path() / "unreadable");
    DataDirectoryManager::PersistOverride(GameVersion::SeaMonkeys, "caos.syntax", In("engine/caos.syntax"));
    EXPECT_EQ(home.Read(own / "sm/caos.syntax"), "from the game");
    DataDirectoryManager::PersistOverride(GameVersion::SeaMonkeys, "caos.syntax", In("unreadable"));
    EXPECT_EQ(home.Read(own / "sm/caos.syntax"), "from the game");
    DataDirectoryManager::PersistOverride(GameVersion::SeaMonkeys, "caos.syntax", In("missing"));
    EXPECT_FALSE(Has(own / "sm/caos.syntax"));
}

TEST_F(DataDirectoryManagerTest, RemovesOnlyStaleCopies)
{
    home.Write("shipped/c1/same", "same");
    home.Write("shipped/c3/sub/same", "same");
    home.Write("shipped/c3/changed", "theirs");
    home.Write(own / "c1/same", "same");
    home.Write(own / "c3/sub/same", "same");
    home.Write(own / "c3/changed", "mine");
    home.Write(own / "c3/earlier", "abc");
    home.Write(own / "c3/.hidden/changed", "theirs");
    home.Write(own / "same", "abc");
    RemoveStale({"ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"});
    EXPECT_FALSE(Has(own / "c1"));
    EXPECT_FALSE(Has(own / "c3/sub"));
    EXPECT_FALSE(Has(own / "c3/earlier"));
    EXPECT_EQ(home.Read(own / "c3/changed"), "mine");
    EXPECT_TRUE(Has(own / "c3/.hidden/changed"));
    EXPECT_TRUE(Has(own / "same"));
}

TEST_F(DataDirectoryManagerTest, NeverRemovesTheProgramsOwnFiles)
{
    home.Write("shipped/c1/table", "table");
    fs::create_directories(home.Path() / own);
    fs::create_directory_symlink(home.Path() / "shipped/c1", home.Path() / own / "c1");
    RemoveStale();
    EXPECT_TRUE(Has("shipped/c1/table"));

    fs::remove_all(home.Path() / own);
    fs::create_directory_symlink(home.Path() / "shipped", home.Path() / own);
    RemoveStale();
    EXPECT_TRUE(Has("shipped/c1/table"));

    DataDirectoryManager::RemoveStaleFiles(home.Path() / "shipped",
                                           [this](const wxString& game) { return In("shipped") + "/" + game; }, {});
    EXPECT_TRUE(Has("shipped/c1/table"));
}

TEST_F(DataDirectoryManagerTest, HashesFiles)
{
    const std::pair<std::string, const char*> cases[] = {
        {"", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
        {"abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
         "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1"},
        {std::string(1'000'000, 'a'), "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0"}};
    for (const auto& [data, digest] : cases) {
        home.Write("file", data);
        EXPECT_EQ(HashFile(In("file")), digest);
    }
    EXPECT_EQ(HashFile(In("missing")), "");
}
