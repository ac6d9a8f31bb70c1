#include "tools/AnimationString.h"

#include <gtest/gtest.h>

namespace {

constexpr GameVersion C1 = GameVersion::Creatures1;
constexpr GameVersion C2 = GameVersion::Creatures2;
constexpr GameVersion C3 = GameVersion::Creatures3;

TEST(AnimationStringTest, FollowsTheRulesOfEachGame)
{
    const struct
    {
        GameVersion game;
        PoseRange poses;
        const char* text;
        const char* status;
    } cases[] = {
        {C3, {0, 3, true}, "[0 1 2 3 255]", "5 frames"},
        {C3, {9, 0}, "[9 8 7 6 5 4 3 2 1 0]", "10 frames"},
        {C3, {254, 254}, "[254]", "1 frames"},
        {C3, {254, 255}, "", "Pose 255 is reserved as the loop marker."},
        {C3, {0, 99, true}, "", "Exceeds the 100-frame animation limit (101 frames)."},
        {GameVersion::SeaMonkeys, {5, 4, true}, "[5 4 255]", "3 frames"},
        {C1, {0, 9}, "[0123456789]", "10 digits"},
        {C1, {0, 10}, "", "Object poses must be single-digit (0-9)."},
        {C1, {11, 9, true, PoseKind::Creature}, "[111009R]", "6 digits + repeat"},
        {C1, {0, 100, false, PoseKind::Creature}, "", "Creature poses must be 0-99 (2 digits)."},
        {C2, {0, 3, true, PoseKind::Creature}, "[000001002003R]", "12 digits + repeat"},
        {C2, {0, 10, false, PoseKind::Creature}, "", "Exceeds C2's 32-digit animation string limit (33 digits)."},
        {GameVersion::Unknown, {2, 1, true}, "[21R]", "2 digits + repeat"},
    };
    for (const auto& [game, poses, text, status] : cases) {
        const AnimationString result = MakeAnimationString(game, poses);
        EXPECT_EQ(result.text, text);
        EXPECT_EQ(result.status, status);
    }
}

TEST(AnimationStringTest, ALongAnimationIsOnlyLimitedInSomeGames)
{
    EXPECT_FALSE(MakeAnimationString(C3, {0, 99}).text.empty());
    EXPECT_FALSE(MakeAnimationString(C2, {0, 9, true}).text.empty());
    EXPECT_EQ(MakeAnimationString(C1, {0, 99, false, PoseKind::Creature}).status, "200 digits");
}

} // namespace
