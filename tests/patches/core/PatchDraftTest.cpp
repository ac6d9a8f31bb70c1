#include "patches/core/PatchDraft.h"

#include "caos/SampleScripts.h"

#include <gmock/gmock.h>

using namespace PatchDraft;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using WorldPatch::ScriptOpKind;

namespace {

constexpr char kKey[] = "2 9 1 9";
const std::string kGame = "setv ov05 10,setv ov06 3,endm";
const std::string kEdited = "setv ov05 12,setv ov06 3,endm";

Changes Find(const std::string& text, const std::optional<std::string>& fetched, const PatchStatus::GameScripts& game)
{
    return FindChanges(std::vector<EditedScript>{{kKey, text, fetched}}, game,
                       InstalledSyntax(GameVersion::Creatures2));
}

} // namespace

TEST(PatchDraft, ReadsTheEventScriptsOfAnEditor)
{
    const EditedFile file = ReadEditor("scrp 2 9 1 9\n  setv ov05 10 * ten\nendm\nscrp 2 9 1 1\nendm\ninst\n");
    ASSERT_EQ(file.scripts.size(), 2u);
    EXPECT_EQ(file.scripts[0].classifier, kKey);
    EXPECT_EQ(file.scripts[0].text, "setv ov05 10,endm");
    EXPECT_EQ(file.scripts[1].text, "endm");
    EXPECT_TRUE(file.hasOthers);
    EXPECT_FALSE(ReadEditor("* About the ball\n\nscrp 2 9 1 9\nendm\n").hasOthers);
    EXPECT_TRUE(ReadEditor("scrp 2 9 1 9\nendm\nrscr\nstop\n").hasOthers);
    EXPECT_EQ(file.error, "");

    EXPECT_THAT(ReadEditor("inst\n").error.ToStdString(), StartsWith("Save as Patch needs an event script."));
    EXPECT_EQ(ReadEditor("scrp 2 9 1 9\nendm\nscrp 2 9 1 9\nendm").error,
              "Event script 2 9 1 9 appears more than once in this editor.");
}

TEST(PatchDraft, ComparesWithTheScriptThatTheEditorBeganWith)
{
    const Changes same = Find(kEdited, kGame, {{kKey, kGame}});
    ASSERT_EQ(same.changes.size(), 1u);
    EXPECT_THAT(same.notes, IsEmpty());
    EXPECT_THAT(same.doubts, IsEmpty());

    // The game has gone on since.
    const Changes later = Find(kEdited, kGame, {{kKey, "setv ov05 11,endm"}});
    EXPECT_EQ(later.changes.size(), 1u);
    EXPECT_EQ(later.doubts.size(), 1u);
    EXPECT_THAT(Find(kEdited, kGame, {{kKey, kEdited}}).notes,
                ElementsAre("The game already has this change to script 2 9 1 9."));

    const Changes alone = Find(kEdited, kGame, {});
    EXPECT_EQ(alone.changes.size(), 1u);
    EXPECT_EQ(alone.notes.size(), 1u);
}

TEST(PatchDraft, ComparesOtherScriptsWithTheGame)
{
    EXPECT_EQ(Find(kEdited, {}, {{kKey, kGame}}).changes[0].op.kind, ScriptOpKind::Edit);
    EXPECT_EQ(Find(kEdited, {}, {{kKey, ""}}).changes[0].op.kind, ScriptOpKind::Add);

    const Changes unchanged = Find(kGame, {}, {{kKey, kGame}});
    EXPECT_THAT(unchanged.changes, IsEmpty());
    EXPECT_EQ(unchanged.error, "");
    EXPECT_THAT(Find(kEdited, {}, {}).error.ToStdString(), StartsWith("Velk couldn't read the game's script 2 9 1 9,"));
}

TEST(PatchDraft, ReplacesOperationsAndKeepsTheRest)
{
    const WorldPatch::ScriptOp op = {ScriptOpKind::Edit, kKey, {{"a", "c"}}, {}};
    const std::string one = "edit 2 9 1 9\r\n- a\r\n+ b\r\n";
    const std::string other = "  EDIT 2 9 1 1\r\n- a\r\n* \xE9\r\n+ b\r\n";
    const std::string added = "edit 2 9 1 9\r\n- a\r\n+ c\r\n";
    const struct
    {
        std::string text;
        std::string result;
    } cases[] = {
        {one, added},
        {"* t\r\n\r\n" + one + "\r\n" + other + "\r\n" + one, "* t\r\n\r\n" + added + "\r\n" + other},
        {one + "\r\n" + one + "\r\n" + one + "\r\nrun\r\nstop\r\n", added + "\r\nrun\r\nstop\r\n"},
        {one + one + "* about the next\r\n" + other, added + "* about the next\r\n" + other},
    };
    for (const auto& [text, result] : cases) {
        const PatchText changed = PutOp(text, op, true);
        EXPECT_EQ(changed.text, result);
        EXPECT_EQ(changed.op, 0u);
        EXPECT_EQ(changed.error, "");
    }
    const PatchText alternative = PutOp(one, op, false);
    EXPECT_EQ(alternative.text, one + "\r\n" + added);
    EXPECT_EQ(alternative.op, 1u);
    EXPECT_NE(PutOp(other, op, true).error, "");
}
