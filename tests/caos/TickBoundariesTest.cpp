/*
 * Checks FindTickBoundaries, which follows a script through its commands, its "inst" and "slow"
 * states and its subroutine calls, and returns the lines, counted from 0, where a tick can end.
 * The newer games also need tick_behavior.txt loaded into the syntax first, which the helper
 * Boundaries does.
 */
#include "caos/TickBoundaries.h"

#include "SampleScripts.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

std::string Boundaries(std::string_view script, GameVersion game)
{
    CAOSSyntax syntax = InstalledSyntax(game);
    if (IsNewerGame(game))
        syntax.LoadTickBehavior(std::filesystem::path(VELK_SOURCE_DIR) / "data" / GameFolderName(game) /
                                "tick_behavior.txt");
    std::string lines;
    // A space follows each number, so counting spaces counts lines.
    for (const int line : FindTickBoundaries(script, syntax, game))
        lines += std::to_string(line) + ' ';
    return lines;
}

TEST(TickBoundaries, FollowTheNewerEngines)
{
    struct Case
    {
        std::string_view script;
        std::string_view lines;
    };
    const Case cases[] = {
        {"", ""},
        {"tick 1\ntick 2\ntick 3\ntick 4\ntick 5\ntick 6", "0 5 "},
        {"* note\n\ntick 1", "2 "},
        {"inst\ntick 1\nwait 5\ntick 1", "2 "},
        {"inst\ntick 1\nslow\ntick 2", "2 "},
        {"inst\nouts \"wait\"\nendm\nwait 5", ""},
        // the call's own lines are found once, and the state goes on after it
        {"inst\ngsub rest\ngsub REST\nstop\nsubr Rest\nwait 1\nretn\nwait 2", "5 7 "},
        {"inst\ngsub self\nendm\nsubr self\ngsub self\nwait 1\nretn", "5 "},
        {"inst\ngsub none", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Boundaries(c.script, GameVersion::Creatures3), c.lines) << c.script;
}

TEST(TickBoundaries, FollowTheOlderGames)
{
    EXPECT_EQ(Boundaries("setv va00 1\nwait 5\ninst\nwait 5\nslow\nover", GameVersion::Creatures2), "1 4 5 ");
}

TEST(TickBoundaries, CallsNestOnlySoDeep)
{
    std::string script = "inst gsub s1\nendm\n";
    // Twenty subroutines, each with a wait on its own line and a call of the next. The last one
    // calls a label that doesn't exist.
    for (int i = 1; i <= 20; ++i)
        script += "subr s" + std::to_string(i) + " wait 1 inst gsub s" + std::to_string(i + 1) + " retn\n";
    const std::string lines = Boundaries(script, GameVersion::Creatures3);
    // Sixteen of the twenty waits are found, as calls are followed no deeper.
    EXPECT_EQ(std::count(lines.begin(), lines.end(), ' '), 16);
}

TEST(TickBoundaries, ReadAnyScript)
{
    const CAOSSyntax syntax = InstalledSyntax(GameVersion::Creatures3);
    ReadMutations(SampleScripts(GameVersion::Creatures3), [&](std::string_view script) {
        const auto lines = FindTickBoundaries(script, syntax, GameVersion::Creatures3);
        EXPECT_LE(static_cast<std::size_t>(lines.size()), script.size());
    });
}

} // namespace
