#include "live/AgentList.h"

#include "support/StandInWorld.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace {

constexpr GameVersion kGames[] = {GameVersion::Creatures2, GameVersion::Creatures3};

std::string Execute(StandInWorld& world, const std::string& script)
{
    const StandInResult result = RunInStandInWorld(world, script);
    EXPECT_TRUE(result.accepted) << script << '\n' << result.text;
    return result.text;
}

std::vector<int> Ids(const StandInWorld& world)
{
    std::vector<int> ids;
    for (const StandInAgent& agent : world.agents)
        ids.push_back(agent.unid);
    return ids;
}

TEST(AgentListTest, ListsTheAgentsOfAGame)
{
    for (const GameVersion game : kGames) {
        StandInWorld world = StandInWorld::Sample(game);
        std::ranges::reverse(world.agents);
        EXPECT_THAT(
            ReadAgentList(game, Execute(world, AgentListQuestion(game))),
            Optional(ElementsAre(AgentFGSU{2, 15, 1000, 101}, AgentFGSU{2, 15, 1000, 102}, AgentFGSU{2, 21, 5, 103})));
        world.agents.clear();
        EXPECT_THAT(ReadAgentList(game, Execute(world, AgentListQuestion(game))), Optional(IsEmpty()));
    }
}

TEST(AgentListTest, ReadsOnlyWhatIsAnAgent)
{
    EXPECT_THAT(ReadAgentList(GameVersion::Creatures3, "2 15 3\n2 15 3 7 9\n\n2 15 3 7\nend\n"),
                Optional(ElementsAre(AgentFGSU{2, 15, 3, 7})));
    EXPECT_THAT(ReadAgentList(GameVersion::Creatures2, "1| 1| 1| 5| 1| 1| 1| 4| 9|"),
                Optional(ElementsAre(AgentFGSU{1, 1, 1, 4}, AgentFGSU{1, 1, 1, 5})));
    for (const GameVersion game : kGames)
        EXPECT_EQ(ReadAgentList(game, "Invalid command"), std::nullopt);
}

TEST(AgentListTest, KillsJustTheOneAgent)
{
    for (const GameVersion game : kGames) {
        StandInWorld world = StandInWorld::Sample(game);
        Execute(world, KillCommand(game, {2, 15, 1000, 102}));
        EXPECT_THAT(Ids(world), ElementsAre(101, 103));
    }
}

TEST(AgentListTest, KillsJustTheAgentsOfTheNamedType)
{
    for (const GameVersion game : kGames) {
        StandInWorld world = StandInWorld::Sample(game);
        world.agents.push_back({2, 15, 0, 104});
        world.agents.push_back({2, 0, 0, 105});
        world.agents.push_back({0, 0, 0, 106});
        Execute(world, KillAllCommand(game, {2, 15, 1000, 101}));
        EXPECT_THAT(Ids(world), ElementsAre(103, 104, 105, 106));
        Execute(world, KillAllCommand(game, {2, 15, 0, 104}));
        EXPECT_THAT(Ids(world), ElementsAre(103, 105, 106));
        Execute(world, KillAllCommand(game, {0, 0, 0, -1}));
        EXPECT_THAT(Ids(world), ElementsAre(103, 105));
    }
}

} // namespace
