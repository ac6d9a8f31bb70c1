#include "patches/core/PatchStatus.h"

#include <gmock/gmock.h>

using namespace PatchStatus;
using testing::ElementsAre;
using testing::IsEmpty;
using WorldPatch::OpState;

namespace {

const GameScripts kWorld = {
    {"2 9 1 9", "setv ov05 10,setv ov06 3,endm"}, {"2 9 1 1", "stop,stop,endm"}, {"2 9 1 2", ""}};

std::vector<OpStatus> StatusesOf(const char* patch, const GameScripts& scripts = kWorld)
{
    return Check(WorldPatch::ParsePatch(patch), scripts).ops;
}

} // namespace

TEST(PatchCheck, TellsHowAnOperationStandsToItsScript)
{
    struct Case
    {
        const char* patch;
        OpState state;
        const char* reason;
    };
    const Case cases[] = {
        {"edit 2 9 1 9\n- ov05 10\n+ ov05 12\n", OpState::WouldApply, ""},
        {"edit 2 9 1 9\n- ov05 12\n+ ov05 10\n", OpState::Applied, ""},
        {"edit 2 9 1 9\n- ov07 10\n+ ov07 12\n", OpState::CannotApply, "\"ov07 10\" isn't in the script"},
        {"edit 2 9 1 1\n- stop\n+ wait 1\n", OpState::CannotApply, "\"stop\" is in the script 2 times"},
        {"edit 2 9 1 2\n- stop\n+ wait 1\n", OpState::CannotApply, "the game has no such script"},
        {"edit 2 9 1 9\n- ov05 11\n+ ov05 10\n- ov06 3\n+ ov06 4\n", OpState::CannotApply,
         "Some changes are already present. \"ov06 3\" still needs to be replaced"},
        {"edit 2 9 1 9\n- ov05 10,setv\n+ a\n- setv ov06\n+ b\n", OpState::CannotApply,
         "two of its \"-\" fragments overlap in the script"},
        {"add 2 9 1 1\nwait 1\nendm\n", OpState::CannotApply, "the game has a different script there"},
        {"add 2 9 1 2\nwait 1\nendm\n", OpState::WouldApply, ""},
        {"remove 2 9 1 9\n- ov05 10\n", OpState::WouldApply, ""},
        {"remove 2 9 1 9\n- ov05 12\n", OpState::CannotApply, "\"ov05 12\" isn't in the script"},
        {"needs 2 9 1 2\nadd 2 9 1 2\nwait 1\nendm\n", OpState::Waiting, "until the game has script 2 9 1 2"},
        {"needs 2 9 1 9\n+ ov05 12\nremove 2 9 1 9\n- ov05 10\n", OpState::Waiting,
         "until script 2 9 1 9 holds \"ov05 12\""},
        {"edit 2 9 1 7\n- stop\n+ wait 1\n", OpState::CannotApply, "the game's script wasn't read"},
    };
    for (const Case& each : cases) {
        const std::vector<OpStatus> statuses = StatusesOf(each.patch);
        ASSERT_EQ(statuses.size(), 1u) << each.patch;
        EXPECT_EQ(statuses[0].state, each.state) << each.patch;
        EXPECT_EQ(statuses[0].reason, each.reason) << each.patch;
    }
}

TEST(PatchCheck, ShowsTheScriptBeforeAndAfter)
{
    const OpStatus edit = StatusesOf("edit 2 9 1 9\n- ov05 10\n+ ov05 12\n")[0];
    EXPECT_TRUE(edit.hasPreview && edit.beforeExists && edit.afterExists);
    EXPECT_EQ(edit.before, kWorld.at("2 9 1 9"));
    EXPECT_EQ(edit.after, "setv ov05 12,setv ov06 3,endm");

    const OpStatus applied = StatusesOf("edit 2 9 1 9\n- ov05 12\n+ ov05 10\n")[0];
    EXPECT_EQ(applied.before, "setv ov05 12,setv ov06 3,endm");
    EXPECT_EQ(applied.after, kWorld.at("2 9 1 9"));

    const OpStatus added = StatusesOf("add 2 9 1 1\nstop\nstop\nendm\n")[0];
    EXPECT_EQ(added.state, OpState::Applied);
    EXPECT_TRUE(added.hasPreview && !added.beforeExists && added.afterExists);

    const OpStatus removed = StatusesOf("remove 2 9 1 2\n- stop\n")[0];
    EXPECT_EQ(removed.state, OpState::Applied);
    EXPECT_FALSE(removed.hasPreview);
    EXPECT_EQ(removed.note, "This removal can't be undone. No original script is available to preview.");
}

TEST(PatchCheck, OneOperationForEachScriptDecides)
{
    const char* patch = "edit 2 9 1 9\n- nothing\n+ a\n\nedit 2 9 1 9\n- ov05 10\n+ ov05 12\n\n"
                        "edit 2 9 1 9\n- ov06 3\n+ ov06 4\n\nedit 2 9 1 9\n- none\n+ a\n";
    std::vector<std::pair<OpState, bool>> found;
    for (const OpStatus& status : StatusesOf(patch))
        found.emplace_back(status.state, status.alsoMatched);
    EXPECT_THAT(found, ElementsAre(std::pair(OpState::CannotApply, true), std::pair(OpState::WouldApply, false),
                                   std::pair(OpState::Skipped, false), std::pair(OpState::CannotApply, true)));
}

TEST(PatchCheck, ChecksTheRemoveScriptsOfObjectFiles)
{
    const std::vector<CobRemoveScript> scripts = {
        {"a.cob", "Ball  ", "rtar 2 9 1,endm"}, {"b.cob", "ball", "rtar 2 9 1,endm"}, {"c.cob", "Ball", ""}};
    const std::string lines = "cob remove Ball\n- 2 9 1\n+ 2 9 2\n";
    const auto matches = CheckCobEdits(WorldPatch::ParsePatch(lines + lines), scripts);
    ASSERT_EQ(matches.size(), 2u);
    ASSERT_EQ(matches[0].size(), 2u);
    EXPECT_EQ(matches[0][0].status.state, OpState::WouldApply);
    EXPECT_EQ(matches[0][0].status.after, "rtar 2 9 2,endm");
    EXPECT_EQ(matches[0][1].scriptIndex, 2u);
    EXPECT_EQ(matches[0][1].status.reason, "the agent has no remove script");
    EXPECT_EQ(matches[1][0].status.state, OpState::Skipped);

    const auto waiting = CheckCobEdits(WorldPatch::ParsePatch("needs 2 9 1 9\n" + lines), scripts);
    EXPECT_EQ(waiting[0][0].status.reason, "the file also has needs lines");
    EXPECT_THAT(CheckCobEdits(WorldPatch::ParsePatch(lines), {}), ElementsAre(IsEmpty()));
}
