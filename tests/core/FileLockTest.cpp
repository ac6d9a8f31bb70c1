#include "core/FileLock.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

TEST(FileLock, IsOutOfReachForOtherUsers)
{
    const TemporaryFolder folder;
    const fs::path earlier = folder.Write("earlier", "");
    fs::permissions(earlier, fs::perms(0666));
    for (const fs::path& path : {earlier, folder.Path() / "new"}) {
        FileLock lock;
        ASSERT_TRUE(lock.Take(path));
        EXPECT_EQ(fs::status(path).permissions(), fs::perms(0600)) << path;
    }
}
