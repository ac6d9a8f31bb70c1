#include "patches/core/PatchEvaluation.h"

#include <gmock/gmock.h>

using namespace WorldPatch;

namespace {

ScriptOp Edit(std::vector<Hunk> hunks)
{
    return {ScriptOpKind::Edit, "2 13 5 9", std::move(hunks), {}};
}

ScriptOp Whole(ScriptOpKind kind, std::string caos)
{
    return {kind, "2 13 5 9", {}, std::move(caos)};
}

TEST(PatchEvaluation, JudgesOperationsByTheScript)
{
    using enum OpState;
    const ScriptOp remove{ScriptOpKind::Remove, "2 13 5 9", {{"a", ""}, {"b", ""}}, {}};
    const struct
    {
        const char* what;
        ScriptOp op;
        std::string script; ///< empty: there is none
        OpState state;
        std::string result = {};
        bool removes = false;
    } cases[] = {
        {"edit", Edit({{"b", "x"}}), "a,b,c", WouldApply, "a,x,c"},
        {"edit was made", Edit({{"b", "x"}}), "a,x,c", Applied},
        {"edit without script", Edit({{"b", "x"}}), "", CannotApply},
        {"edit without hunks", Edit({}), "a", Applied},
        {"fragment is missing", Edit({{"b", "x"}}), "a,c", CannotApply},
        {"fragment isn't unique", Edit({{"aa", "x"}}), "aaa", CannotApply},
        {"deletion", Edit({{"b,", ""}}), "a,b,c", WouldApply, "a,c"},
        {"deletion was made", Edit({{"b,", ""}}), "a,c", Applied},
        {"insertion", Edit({{"b", "b,x"}}), "a,b,c", WouldApply, "a,b,x,c"},
        {"insertion was made", Edit({{"b", "b,x"}}), "a,b,x,c", Applied},
        {"half was made", Edit({{"a", "x"}, {"b", "y"}}), "x,b", CannotApply},
        {"several, in any order", Edit({{"c", "3"}, {"a", "111"}}), "a,b,c", WouldApply, "111,b,3"},
        {"fragments touch", Edit({{"ab", "1"}, {"cd", "2"}}), "abcd", WouldApply, "12"},
        {"fragments overlap", Edit({{"abc", "1"}, {"cd", "2"}}), "abcd", CannotApply},
        {"add", Whole(ScriptOpKind::Add, "a,endm"), "", WouldApply, "a,endm"},
        {"add was made", Whole(ScriptOpKind::Add, "a,endm"), "a,endm", Applied},
        {"add over another", Whole(ScriptOpKind::Add, "a,endm"), "b,endm", CannotApply},
        {"remove", remove, "a,b", WouldApply, "", true},
        {"remove was made", remove, "", Applied},
        {"remove of another", remove, "a", CannotApply},
        {"remove of anything", {ScriptOpKind::Remove, "2 13 5 9", {}, {}}, "a", WouldApply, "", true},
        {"exact remove", Whole(ScriptOpKind::RemoveExact, "a"), "a", WouldApply, "", true},
        {"exact remove was made", Whole(ScriptOpKind::RemoveExact, "a"), "", Applied},
        {"exact remove of another", Whole(ScriptOpKind::RemoveExact, "a"), "a,b", CannotApply},
    };
    for (const auto& [what, op, script, state, result, removes] : cases) {
        const Evaluation evaluation = Evaluate(op, !script.empty(), script);
        EXPECT_EQ(evaluation.state, state) << what;
        EXPECT_EQ(evaluation.text, result) << what;
        EXPECT_EQ(evaluation.removes, removes) << what;
        if (op.kind != ScriptOpKind::Edit || script.empty())
            continue;

        // Among many others, a hunk is judged in the same way.
        ScriptOp large = op;
        std::string before;
        std::string after;
        for (int i = 1000; i < 1600; ++i) {
            const std::string number = std::to_string(i);
            large.hunks.push_back({"<" + number, ">" + number});
            before += "<" + number;
            after += ">" + number;
        }
        const Evaluation ofLarge = Evaluate(large, true, (state == Applied ? after : before) + script);
        EXPECT_EQ(ofLarge.state, state) << what;
        EXPECT_EQ(ofLarge.text, state == WouldApply ? after + result : std::string()) << what;
    }
}

TEST(PatchEvaluation, CountsOverlappingFragments)
{
    EXPECT_EQ(CountOf("aaa", "aa"), 2u);
    EXPECT_EQ(CountOf("aaa", ""), 4u);
    EXPECT_EQ(CountOf("", ""), 1u);
    EXPECT_EQ(CountOf("", "a"), 0u);
}

TEST(PatchEvaluation, KnowsWhichPatchesCanBeUndone)
{
    const std::pair<const char*, bool> cases[] = {
        {"edit 1 2 3 4\n- a\n+ b\nadd 1 2 3 5\nendm", true},
        {"edit 1 2 3 4\n- a\n+\n", false},
        {"remove 1 2 3 4", false},
        {"add 1 2 3 5\nendm\nrun\ninst", false},
        {"run\ninst", false},
        {"genome a\ngene 1 2 3\ncodon 1 2 3", true},
        {"genome a\ngene 1 2 3\ncodon 1 2 3\nrun\ninst", false},
        {"needs 1 2 3 4", false},
    };
    for (const auto& [text, reversible] : cases)
        EXPECT_EQ(Reversible(ParsePatch(text)), reversible) << text;
}

TEST(PatchEvaluation, UndoesAPatch)
{
    const PatchFile file = ParsePatch("* TITLE: t\n"
                                      "needs 9 9 9 9\n"
                                      "edit 1 2 3 4\n- a\n+ b\n"
                                      "add 1 2 3 5\ninst\nendm\n"
                                      "genome a\ngene 1 2 3\ncodon 1 2 3\nadd gene 1 2 3 4 5 6 7\n+ 8\n");
    const PatchFile undo = Reversed(file);
    EXPECT_EQ(undo.metadata.title, "t");
    EXPECT_TRUE(undo.needs.empty());

    ASSERT_EQ(undo.ops.size(), 2u);
    EXPECT_EQ(undo.ops[0].kind, ScriptOpKind::RemoveExact);
    EXPECT_EQ(undo.ops[0].caos, "inst,endm");
    EXPECT_EQ(undo.ops[1].classifier, "1 2 3 4");
    EXPECT_THAT(undo.ops[1].hunks, testing::ElementsAre(Hunk{"b", "a"}));

    const std::vector<GeneOp>& genes = undo.genomeEdits.at(0).geneOps;
    ASSERT_EQ(genes.size(), 2u);
    EXPECT_EQ(genes[0].kind, GeneOpKind::Remove);
    EXPECT_EQ(genes[1].codonEdits.at(0).oldValue, 3);
    EXPECT_EQ(genes[1].codonEdits.at(0).newValue, 2);
}

} // namespace
