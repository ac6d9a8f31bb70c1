#include "patches/core/PatchCatalog.h"

#include <gmock/gmock.h>

using namespace WorldPatch;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

CatalogEntry Entry(std::string name, std::vector<std::string> required = {}, bool defaultOn = true, bool lockOn = false)
{
    CatalogEntry entry;
    entry.name = std::move(name);
    entry.metadata.required = std::move(required);
    entry.metadata.defaultOn = defaultOn;
    entry.lockOn = lockOn;
    return entry;
}

TEST(PatchCatalog, APatchIsOnlyOnWithAllThatItRequires)
{
    const std::vector<ChoiceState> states =
        ResolveChoices({Entry("top", {"Middle"}), Entry("middle", {"base"}), Entry("base"),
                        Entry("lost", {"nowhere", "base"}), Entry("off", {"other"}, false), Entry("other")},
                       {{"BASE", false}, {"Other", true}});
    ASSERT_EQ(states.size(), 6u);
    EXPECT_TRUE(states[0].on);
    EXPECT_FALSE(states[0].effective);
    EXPECT_THAT(states[0].missing, ElementsAre("Middle"));
    EXPECT_THAT(states[1].missing, ElementsAre("base"));
    EXPECT_FALSE(states[2].on);
    EXPECT_THAT(states[2].missing, IsEmpty());
    EXPECT_THAT(states[3].missing, ElementsAre("nowhere", "base"));
    EXPECT_FALSE(states[4].effective);
    EXPECT_THAT(states[4].missing, IsEmpty());
    EXPECT_TRUE(states[5].effective);
}

TEST(PatchCatalog, ALockedPatchLocksWhatItRequires)
{
    std::vector<CatalogEntry> catalog = {Entry("base", {}, false), Entry("middle", {"base", "nowhere"}, false),
                                         Entry("top", {"middle"}, false, true)};
    const std::vector<ChoiceState> states = ResolveChoices(catalog, {{"middle", false}});
    EXPECT_TRUE(states[0].locked && states[1].locked && states[2].locked);
    EXPECT_EQ(states[0].lockedBy, "middle");
    EXPECT_EQ(states[1].lockedBy, "top");
    EXPECT_EQ(states[2].lockedBy, "");
    EXPECT_TRUE(states[1].effective);
    EXPECT_THAT(states[1].missing, IsEmpty());

    catalog[2].lockWaived = true;
    EXPECT_FALSE(ResolveChoices(catalog, {})[0].locked);
}

TEST(PatchCatalog, HashesWhatAPatchDoes)
{
    EXPECT_EQ(ContentHash(""), "cbf29ce484222325");
    EXPECT_EQ(ContentHash("a"), "af63dc4c8601ec8c");
    EXPECT_EQ(RunHash("* TITLE: a\r\n\r\nremove 1 2 3 4\r\n"), RunHash("remove 1 2 3 4\n* note\n"));
    EXPECT_EQ(RunHash("remove 1 2 3 4"), ContentHash("remove 1 2 3 4\n"));
    EXPECT_NE(RunHash("remove 1 2 3 4"), RunHash(" remove 1 2 3 4"));
}

} // namespace
