#include "toolkit/IsGone.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <pthread.h>

namespace {

/// No thread can be started while it lives: each new one would need more memory than there can be.
class NoThreads
{
public:
    NoThreads()
    {
        pthread_getattr_default_np(&m_before);
        pthread_attr_t tooLarge;
        pthread_attr_init(&tooLarge);
        pthread_attr_setstacksize(&tooLarge, std::size_t{1} << 60);
        pthread_setattr_default_np(&tooLarge);
        pthread_attr_destroy(&tooLarge);
    }
    ~NoThreads()
    {
        pthread_setattr_default_np(&m_before);
        pthread_attr_destroy(&m_before);
    }
    NoThreads(const NoThreads&) = delete;
    NoThreads& operator=(const NoThreads&) = delete;

private:
    pthread_attr_t m_before;
};

TEST(IsGoneTest, NobodyKnowsWhereNoThreadCanLook)
{
    const TemporaryFolder folder;
    const wxString file = (folder.Path() / "toy.cos").string();
    {
        const NoThreads none;
        EXPECT_FALSE(IsGone(file));
        EXPECT_FALSE(IsGone(file));
    }
    EXPECT_TRUE(IsGone(file));
}

} // namespace
