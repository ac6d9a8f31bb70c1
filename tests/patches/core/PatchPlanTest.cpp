#include "patches/core/PatchPlan.h"

#include "patches/core/PatchStatus.h"

#include <gmock/gmock.h>

using namespace WorldPatch;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// The scripts of a world behind the requests that patches send.
class World
{
public:
    std::map<std::string, std::string> scripts;
    std::vector<std::string> requests;
    /// Requests, counted from 0, that get no answer.
    std::vector<std::size_t> lost;
    /// Makes something else of an installed script.
    std::function<std::string(const std::string&)> onInstall = [](const std::string& text) { return text; };

    ScriptRunner Runner()
    {
        return [this](const std::string& request, std::string& reply) {
            requests.push_back(request);
            if (testing::Value(lost, testing::Contains(requests.size() - 1)))
                return false;
            Run(request, reply);
            return true;
        };
    }

private:
    void Run(const std::string& request, std::string& reply)
    {
        if (request.starts_with("dde: scrp ")) {
            reply = scripts[request.substr(10)];
        } else if (request.starts_with("scrx ")) {
            scripts.erase(request.substr(5));
        } else if (request.starts_with("scrp ")) {
            const std::size_t comma = request.find(',');
            scripts[request.substr(5, comma - 5)] = onInstall(request.substr(comma + 1));
        }
    }
};

FilePlan Plan(World& world, std::string_view patch)
{
    FilePlan plan;
    EXPECT_TRUE(PlanFile(ParsePatch(patch), world.Runner(), plan));
    return plan;
}

TEST(PatchPlan, TheFirstOperationThatFitsAScriptDecides)
{
    World world;
    world.scripts = {{"1 1 1 1", "a,endm"}, {"1 1 1 2", "x,endm"}, {"1 1 1 3", "q,endm"}};
    const FilePlan plan = Plan(world, "edit 1 1 1 1\n- none\n+ b\n"
                                      "edit 1 1 1 2\n- y\n+ x\n"
                                      "edit 1 1 1 1\n- a\n+ b\n"
                                      "edit 1 1 1 2\n- x\n+ z\n"
                                      "remove 1 1 1 3\n- r\n"
                                      "run\ninst\n");
    ASSERT_EQ(plan.changes.size(), 1u);
    EXPECT_EQ(plan.changes[0].classifier, "1 1 1 1");
    EXPECT_EQ(plan.changes[0].before, "a,endm");
    EXPECT_EQ(plan.changes[0].after, "b,endm");
    EXPECT_THAT(plan.conflicts, ElementsAre("1 1 1 3"));
    EXPECT_EQ(plan.run, "inst");
    EXPECT_THAT(world.requests, ElementsAre("dde: scrp 1 1 1 1", "dde: scrp 1 1 1 2", "dde: scrp 1 1 1 3"));
}

TEST(PatchPlan, RunsItsCaosOnlyWhenSomethingChanges)
{
    World world;
    world.scripts = {{"1 1 1 1", "b,endm"}};
    EXPECT_EQ(Plan(world, "edit 1 1 1 1\n- a\n+ b\nrun\ninst").run, "");
    EXPECT_EQ(Plan(world, "run\ninst").run, "inst");
    EXPECT_EQ(Plan(world, "genome a\ngene 1 2 3\ncodon 1 2 3\nrun\ninst").run, "");
}

TEST(PatchPlan, WaitsForTheScriptsItNeeds)
{
    World world;
    world.scripts = {{"1 1 1 1", "a,endm"}};
    const FilePlan plan = Plan(world, "needs 1 1 1 1\n+ a\nneeds 1 1 1 1\n+ b\nremove 1 1 1 2");
    EXPECT_TRUE(plan.waiting);
    EXPECT_THAT(plan.changes, IsEmpty());
    EXPECT_EQ(world.requests.size(), 2u);

    EXPECT_TRUE(Plan(world, "needs 1 1 1 9\nremove 1 1 1 2").waiting);
    EXPECT_FALSE(Plan(world, "needs 1 1 1 1\n+ a\nremove 1 1 1 2").waiting);
}

TEST(PatchPlan, FailsWhenAScriptCantBeRead)
{
    const PatchStatus::GameScripts read = {{"1 1 1 1", "a,endm"}};
    FilePlan plan;
    EXPECT_FALSE(PlanFile(ParsePatch("remove 1 1 1 1\nremove 1 1 1 2"), PatchStatus::ReaderOf(read), plan));
    EXPECT_EQ(plan.changes.size(), 1u);
}

struct ApplyCase
{
    const char* what;
    std::vector<std::size_t> lost;
    std::string message;
    std::string scriptAfterwards;
};

TEST(PatchPlan, AFailedChangePutsTheOldScriptBack)
{
    const ApplyCase cases[] = {
        {"all well", {}, "", "new"},
        {"nothing read", {0}, "couldn't read the script before applying the change", "old"},
        {"nothing removed", {1}, "couldn't reach the game", "old"},
        {"not installed",
         {2},
         "couldn't reach the game after removing the old script, so the old one was restored",
         "old"},
        {"not read back", {3}, "couldn't read the new script back, so the old one was restored", "old"},
        {"game gone",
         {2, 3, 4, 5},
         "couldn't reach the game after removing the old script, and the old one could not be restored",
         ""},
    };
    for (const ApplyCase& test : cases) {
        World world;
        world.scripts = {{"1 1 1 1", "old"}};
        world.lost = test.lost;
        std::string message;
        EXPECT_EQ(ApplyChange({"1 1 1 1", false, "old", "new"}, world.Runner(), message), test.message.empty());
        EXPECT_EQ(message, test.message) << test.what;
        EXPECT_EQ(world.scripts["1 1 1 1"], test.scriptAfterwards) << test.what;
    }
}

TEST(PatchPlan, SaysRestoredOnlyWhenTheOldScriptIsBack)
{
    World world;
    world.scripts = {{"1 1 1 1", "old"}};
    world.onInstall = [](const std::string& text) { return text == "new" ? "garbled" : text; };
    std::string message;
    EXPECT_FALSE(ApplyChange({"1 1 1 1", false, "old", "new"}, world.Runner(), message));
    EXPECT_EQ(message, "the script read back differently, so the old one was restored");
    EXPECT_EQ(world.scripts["1 1 1 1"], "old");

    world.onInstall = [](const std::string&) { return "garbled"; };
    EXPECT_FALSE(ApplyChange({"1 1 1 1", false, "old", "new"}, world.Runner(), message));
    EXPECT_EQ(message, "the script read back differently, and the old one could not be restored");
}

TEST(PatchPlan, LeavesAScriptAloneThatChangedSince)
{
    World world;
    world.scripts = {{"1 1 1 1", "mine"}};
    std::string message;
    EXPECT_FALSE(ApplyChange({"1 1 1 1", true, "old", ""}, world.Runner(), message));
    EXPECT_EQ(message, "the script changed after it was checked; left it alone");
    EXPECT_THAT(world.requests, ElementsAre("dde: scrp 1 1 1 1"));

    EXPECT_TRUE(ApplyChange({"1 1 1 1", true, "mine", ""}, world.Runner(), message));
    EXPECT_EQ(world.scripts["1 1 1 1"], "");
}

TEST(PatchStatus, AnswersFromTheScriptsRead)
{
    const PatchStatus::GameScripts scripts = {{"1 2 3 4", "inst,endm"}};
    const ScriptRunner reader = PatchStatus::ReaderOf(scripts);
    std::string reply = "before";
    EXPECT_FALSE(reader("DDE: SCRP 1 2 3 4", reply));
    EXPECT_FALSE(reader("dde: scrp 1 2 3 5", reply));
    EXPECT_EQ(reply, "before");
    EXPECT_TRUE(reader("dde: scrp 1 2 3 4", reply));
    EXPECT_EQ(reply, "inst,endm");
}

TEST(PatchStatus, ReadsWholeClassifiersOnly)
{
    int family = 0, genus = 0, species = 0, event = 0;
    EXPECT_TRUE(PatchStatus::ParseClassifier(" -1\t0 13  +3\n", family, genus, species, event));
    EXPECT_THAT((std::vector{family, genus, species, event}), ElementsAre(-1, 0, 13, 3));
    for (const char* bad : {"", "2 13 1", "2 13 1 9 x", "2 13 1 9x", "2,13,1,9", "2 13 1 2147483648", "2 13 1 +-9"})
        EXPECT_FALSE(PatchStatus::ParseClassifier(bad, family, genus, species, event)) << bad;
}

} // namespace
