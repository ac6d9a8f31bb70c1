#include "core/ProcessRunner.h"
#include "support/PrivateHome.h"
#include "support/StandInProcess.h"

#include <gtest/gtest.h>

TEST(TryGame, AStandInThatIsSilentCanBeMadeWell)
{
    const PrivateHome home;
    for (const GameVersion game : {GameVersion::Creatures2, GameVersion::Creatures3}) {
        const StandInProcess standIn(game, home.Path() / "game");
        const auto run = [&](const std::vector<std::string>& words) {
            std::vector<std::string> command = {VELK_TRYGAME, "--port", std::to_string(standIn.Port())};
            command.insert(command.end(), words.begin(), words.end());
            return RunProcess(command).output;
        };
        EXPECT_EQ(run({"standin", "silent"}), "Done.\n");
        EXPECT_EQ(run({"standin", "well"}), "Done.\n");
        EXPECT_EQ(run({"standin", "log"}), "\n");
    }
}
