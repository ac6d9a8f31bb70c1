#include "patches/core/PatchFileText.h"

#include "support/Mutations.h"

#include <gmock/gmock.h>

using namespace PatchFileText;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Places
{
    std::vector<std::string> ops;
    std::string tail; ///< from where new operations go
};

Places Find(std::string_view text)
{
    std::vector<OpSpan> spans;
    std::size_t insertAt = 0;
    Follow(text, spans, insertAt);
    Places places;
    for (const OpSpan& span : spans)
        places.ops.emplace_back(text.substr(span.begin, span.end - span.begin));
    places.tail = text.substr(insertAt);
    return places;
}

TEST(PatchFileText, FindsTheOperationsInTheText)
{
    const Places places = Find("* TITLE: t\n"
                               "needs 1 1 1 1\n+ edit\n"
                               "\n"
                               "  edit 1 1 1 1\n- a\n* why\n\n+ b\n* after\n"
                               "edit 1 1 1\n- a\n+ b\n"
                               "edit 1 1 1 2\n- a\n"
                               "edit 1 1 1 3\n"
                               "cob remove x\n- a\n+ b\n"
                               "genome g\nadd gene 1 2 3 4 5 6 7\n+ 1\n"
                               "remove 1 1 1 4\n- a\n- b\n\n"
                               "add 1 1 1 5\nrun\nendm\n"
                               "\nRUN\nadd 1 1 1 6\n");
    EXPECT_THAT(places.ops, ElementsAre("  edit 1 1 1 1\n- a\n* why\n\n+ b\n", "edit 1 1 1 2\n- a\n", "edit 1 1 1 3\n",
                                        "remove 1 1 1 4\n- a\n- b\n", "add 1 1 1 5\nrun\nendm\n"));
    EXPECT_EQ(places.tail, "RUN\nadd 1 1 1 6\n");

    EXPECT_THAT(Find("").ops, IsEmpty());
    EXPECT_THAT(Find("add 1 1 1 1").ops, ElementsAre("add 1 1 1 1"));
    EXPECT_THAT(Find("add 1 1 1 1\ninst\n\n* end").ops, ElementsAre("add 1 1 1 1\ninst\n"));
}

TEST(PatchFileText, AddsAnOperationWhereItBelongs)
{
    const struct
    {
        std::string text;
        std::string result;
    } cases[] = {
        {"", "remove 1 1 1 1\n- a\n"},
        {"* TITLE: t", "* TITLE: t\n\nremove 1 1 1 1\n- a\n"},
        {"* TITLE: t\n \n", "* TITLE: t\n \nremove 1 1 1 1\n- a\n"},
        {"\n", "\nremove 1 1 1 1\n- a\n"},
        {"* t\r\nrun\ninst", "* t\r\n\r\nremove 1 1 1 1\r\n- a\r\n\r\nrun\ninst"},
        {"run\n", "remove 1 1 1 1\n- a\n\nrun\n"},
    };
    for (const auto& [text, result] : cases)
        EXPECT_EQ(AddOp(text, "remove 1 1 1 1\n- a\n"), result) << text;
}

TEST(PatchFileText, WritesTheHeaderInTheFilesOwnManner)
{
    const std::string text = "* note\r\n* requires: old\r\n\r\nremove 1 1 1 1\r\n";
    WorldPatch::Metadata metadata;
    metadata.title = " A\r\nB ";
    metadata.description = {"one", " \n", "two"};
    metadata.required = {"x.patch"};
    metadata.defaultOn = false;
    metadata.setting = "s";
    const std::string changed = WithMetadata(text, metadata);
    EXPECT_EQ(changed, "* TITLE: A  B\r\n* DESCRIPTION: one\r\n* DESCRIPTION: two\r\n* REQUIRES: x.patch\r\n"
                       "* DEFAULT: off\r\n* SETTING: s\r\n* note\r\n\r\nremove 1 1 1 1\r\n");
    EXPECT_EQ(WithMetadata(changed, metadata), changed);

    const std::string ownManner = "* note\n*title:  t\n* default: ON\n";
    EXPECT_EQ(WithMetadata(ownManner, WorldPatch::ParseMetadata(ownManner)), ownManner);
}

TEST(PatchFileText, TakesLineEndsFromTheFirstLine)
{
    EXPECT_EQ(NewlineOf("a\r\nb\n"), "\r\n");
    for (const char* text : {"", "a", "\na\r\n", "a\nb\r\n"})
        EXPECT_EQ(NewlineOf(text), "\n") << text;
    EXPECT_EQ(WithNewlines("a\r\nb\n", "\n"), "a\r\nb\n");
    EXPECT_EQ(WithNewlines("a\nb\n", "\r\n"), "a\r\nb\r\n");
}

TEST(PatchFileText, ReadsDamagedPatches)
{
    const std::vector<std::string> samples = {
        "* TITLE: t\r\n* DEFAULT: off\r\nneeds 1 1 1 1\r\n+ a\r\nedit 1 1 1 1\r\n- a\r\n+ b\r\nrun\r\ninst\r\n",
        "remove 1 1 1 4\n- a\nadd 1 1 1 5\ndoif\nendi,endm\ncob remove x\n- a\n+\n",
        "genome g\ngenome hatchery\ngene 1 2 3\ncodon 1 2 3\nadd gene 1 2 3 4 5 6 7\n+ 1 255\n",
    };
    ReadMutations(samples, [](std::string_view text) {
        const WorldPatch::PatchFile file = WorldPatch::ParsePatch(text);
        const std::vector<std::string> ops = Find(text).ops;
        ASSERT_EQ(ops.size(), file.ops.size());
        for (std::size_t i = 0; i < ops.size(); ++i) {
            const WorldPatch::PatchFile alone = WorldPatch::ParsePatch(ops[i]);
            ASSERT_EQ(alone.ops.size(), 1u);
            EXPECT_EQ(alone.ops[0].caos, file.ops[i].caos);
            EXPECT_EQ(alone.ops[0].hunks, file.ops[i].hunks);
        }
        WorldPatch::ParseCos(text);
        EXPECT_EQ(WorldPatch::ParseMetadata(WorldPatch::WithoutMetadata(text)).title, "");
    });
}

} // namespace
