#include "core/UserDirs.h"

#include "core/FileUtil.h"
#include "support/PrivateHome.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

struct UserDirsTest : testing::Test
{
    PrivateHome home;

    wxString In(const fs::path& path) const { return FileUtil::FromNativePath(home.Path() / path); }
    bool Has(const fs::path& path) const { return fs::exists(fs::symlink_status(home.Path() / path)); }
};

TEST_F(UserDirsTest, FollowsTheDesktopsRules)
{
    EXPECT_EQ(UserDirs::Config(), In(".config/Velk"));
    EXPECT_EQ(UserDirs::Data(), In(".local/share/Velk"));
    EXPECT_EQ(UserDirs::State(), In(".local/state/Velk"));
    EXPECT_EQ(UserDirs::Runtime(), In(".local/state/Velk"));
    EXPECT_TRUE(Has(".config/Velk"));

    home.Set("XDG_CONFIG_HOME", "relative");
    home.Set("XDG_DATA_HOME", (home.Path() / "data/").c_str());
    home.Set("XDG_RUNTIME_DIR", (home.Path() / "run").c_str());
    EXPECT_EQ(UserDirs::Config(), In(".config/Velk"));
    EXPECT_EQ(UserDirs::Data(), In("data/Velk"));
    EXPECT_EQ(UserDirs::Runtime(), In("run/Velk"));
    EXPECT_EQ(fs::status(home.Path() / "run/Velk").permissions(), fs::perms(0700));
}

TEST_F(UserDirsTest, DoesWithoutARuntimeFolderThatItCannotUse)
{
    home.Set("XDG_RUNTIME_DIR", home.Write("run", "no folder").c_str());
    EXPECT_EQ(UserDirs::Runtime(), In(".local/state/Velk"));
    if (geteuid() != 0)
        return;
    // As after a change of user
    fs::create_directory(home.Path() / "theirs");
    ASSERT_EQ(chown((home.Path() / "theirs").c_str(), 54321, 54321), 0);
    home.Set("XDG_RUNTIME_DIR", (home.Path() / "theirs").c_str());
    EXPECT_EQ(UserDirs::Runtime(), In(".local/state/Velk"));
    EXPECT_FALSE(Has("theirs/Velk"));
}

TEST_F(UserDirsTest, KeepsFilesPrivateForAUserWithoutAHome)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can become a user without a home.";
    const fs::path temporary = home.Path() / "tmp";
    const fs::path othersFolder = temporary / "Velk";
    fs::create_directories(othersFolder);
    for (const fs::path& folder : {home.Path(), temporary, othersFolder})
        fs::permissions(folder, fs::perms::all);
    home.Set("HOME", nullptr);
    home.Set("TMPDIR", temporary.c_str());

    const pid_t child = fork();
    if (child == 0) {
        const bool isHomeless = setuid(54321) == 0;
        const fs::path folder = FileUtil::ToNativePath(UserDirs::Config());
        struct stat status = {};
        const bool isPrivate = stat(folder.c_str(), &status) == 0 && status.st_uid == 54321 &&
                               (status.st_mode & 0777) == 0700 && folder.parent_path() == temporary;
        const bool isStable = UserDirs::State() == UserDirs::Config();
        _exit(isHomeless && isPrivate && isStable && folder != othersFolder ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

TEST_F(UserDirsTest, MovesWhatEarlierVersionsLeft)
{
    home.Write(".config/.Velk/kestrix.ini", "first");
    home.Write(".config/.Velk/history", "commands");
    home.Write(".Velk/kestrix.ini", "second");
    home.Write(".Velk/data/c3/caos.syntax", "table");
    home.Write(".Velk/ipc.sock", "");
    home.Write(".local/share/Velk/ipc.sock", "");
    for (int i = 0; i < 2; ++i) {
        UserDirs::MigrateLegacyLocations();
        EXPECT_EQ(home.Read(".config/Velk/kestrix.ini"), "first");
        EXPECT_EQ(home.Read(".local/state/Velk/history"), "commands");
        EXPECT_EQ(home.Read(".local/share/Velk/data/c3/caos.syntax"), "table");
        EXPECT_EQ(home.Read(".Velk/kestrix.ini"), "second"); // never replaces what is there
        EXPECT_FALSE(Has(".config/.Velk"));
        EXPECT_FALSE(Has(".Velk/ipc.sock"));
        EXPECT_FALSE(Has(".local/share/Velk/ipc.sock"));
    }
}

TEST_F(UserDirsTest, LeavesLinkedFoldersAlone)
{
    home.Write("elsewhere/kestrix.ini", "settings");
    fs::create_directory_symlink("elsewhere", home.Path() / ".Velk");
    UserDirs::MigrateLegacyLocations();
    EXPECT_EQ(home.Read("elsewhere/kestrix.ini"), "settings");
}

TEST_F(UserDirsTest, NeverMovesOverSomethingThere)
{
    home.Write("new/a", "mine");
    home.Write("old/a", "other");
    Xdg::MovePath(home.Path() / "old", home.Path() / "new");
    Xdg::MovePath(home.Path() / "old/a", home.Path() / "new/a");
    EXPECT_EQ(home.Read("new/a"), "mine");
    EXPECT_EQ(home.Read("old/a"), "other");
}

TEST_F(UserDirsTest, MovesBetweenFileSystems)
{
    struct stat here = {};
    struct stat there = {};
    if (stat(home.Path().c_str(), &here) != 0 || stat("/dev/shm", &there) != 0 || here.st_dev == there.st_dev)
        GTEST_SKIP() << "There is only one file system.";
    home.Write("old/folder/a", "text");
    fs::create_symlink("a", home.Path() / "old/folder/link");
    const fs::path target = fs::path("/dev/shm") / home.Path().filename();
    Xdg::MovePath(home.Path() / "old", target);
    EXPECT_TRUE(fs::is_regular_file(target / "folder/a"));
    EXPECT_TRUE(fs::is_symlink(target / "folder/link"));
    EXPECT_FALSE(Has("old"));
    fs::remove_all(target);
}
