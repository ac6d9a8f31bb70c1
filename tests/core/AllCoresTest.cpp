#include "core/AllCores.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <new>
#include <vector>

using testing::Each;

namespace {

TEST(AllCores, DoEachPieceOnce)
{
    for (const std::size_t count : {0, 1, 1000}) {
        std::vector<int> done(count);
        DoOnAllCores(count, [&](std::size_t piece) { ++done[piece]; });
        EXPECT_THAT(done, Each(1));
    }
}

TEST(AllCores, PassOnWhatGoesWrong)
{
    const auto fail = [](std::size_t piece) {
        if (piece == 500)
            throw std::bad_alloc();
    };
    EXPECT_THROW(DoOnAllCores(1000, fail), std::bad_alloc);
}

} // namespace
