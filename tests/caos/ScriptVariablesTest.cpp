#include "caos/ScriptVariables.h"

#include "caos/CAOSSyntax.h"
#include "caos/CAOSToken.h"
#include "caos/ClassifierNames.h"
#include "caos/VariableEdits.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

using namespace VariableDescriptions;

/// A text after an edit.
std::string Apply(std::string text, const TextReplacement& edit)
{
    return text.replace(edit.start, edit.end - edit.start, edit.text);
}

/// What the game reads of a text.
std::string Code(std::string_view text)
{
    std::string code;
    for (const CAOSToken& token : TokenizeCAOS(text, LineBreaks::EndStatements))
        code += token.IsGap() ? std::string() : std::string(token.text) + ' ';
    return code;
}

/// The tables of Creatures 3.
class ScriptVariables : public testing::Test
{
protected:
    ScriptVariables()
    {
        syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax");
        names.Reset(GameVersion::Creatures3);
    }

    /// A line for each group: its title, its subtitle in brackets, and then each variable as
    /// "key [name|description]@first use#metadata", as far as there is any.
    std::string List(std::string_view text) const
    {
        std::string list;
        for (const VariableGroup& group : GroupVariables(text, syntax, names)) {
            list += group.title + (group.subtitle.empty() ? "" : " (" + group.subtitle + ')') + ':';
            for (const auto& [meta, firstUse] : group.variables) {
                list += ' ' + (meta.IsNamed() ? meta.key : meta.variable);
                if (!meta.chunkName.empty() || !meta.description.empty())
                    list += '[' + meta.chunkName + '|' + meta.description + ']';
                list += (firstUse < 0 ? "" : '@' + std::to_string(firstUse)) +
                        (meta.line < 0 ? "" : '#' + std::to_string(meta.line));
            }
            list += '\n';
        }
        return list;
    }

    CAOSSyntax syntax;
    ClassifierNames names;
};

TEST_F(ScriptVariables, AreGroupedByWhomTheyBelongTo)
{
    EXPECT_EQ(List("inst\nsetv OV01 va00\nsetv game \"Score\" 1\nsetv va00 2\n"
                   "scrp 2 15 1000 9\nsetv va00 ov01\nsetv mv00 var1\nsetv eame \"b\" 1 setv name \"a\" 1\nendm\n"
                   "scrp 2 15 1000 1234\nendm\nscrp 2 15 1000 1235\naddv obv0 va99\n"
                   "rscr\nsetv va00 1"),
              "Object variables: mv00@6 obv0@12 ov01@1 name \"a\"@7\n"
              "Install script: va00@1\n"
              "Timer (scrp 2 15 1000 9): va00@5 var1@6\n"
              "scrp 2 15 1000 1235: va99@12\n"
              "Removal script: va00@14\n"
              "Global variables: eame \"b\"@7 game \"Score\"@2\n");
    EXPECT_EQ(List("outv 1\n* va00"), "");
}

TEST_F(ScriptVariables, CountOnlyInCode)
{
    EXPECT_EQ(
        List("outs \"va01 \\\" va02\" * va03\nanim [va04] setv va00 '\"' setv va05 1\n{ va06 } outs \"va07\nva08 1"),
        "Install script: va00@1 va05@1 va08@3\n");
    EXPECT_EQ(List("setv game \"open\nouts game \"a\"\nsetv 5 game \"b\"\nsetv game\n\"c\"\nSETV Game \"d \\\" d\" 1"),
              "Global variables: game \"d \\\" d\"@5\n");
}

TEST_F(ScriptVariables, HaveWhatTheScriptSaysAboutThem)
{
    // One line about a script's variable counts for all scripts without a line of their own.
    EXPECT_EQ(List("*#VAR va00 all -|- x\n*#VAR scrp 1 2 3 4 va00 own\n*#VAR ov01 -|- y\n*#VAR ov02 unused\n"
                   "*#VAR game \"a\" -|- z\n*#SCRIPT,1,2,3,4,-,Jump,\n"
                   "setv va00 ov01\nsetv game \"a\" va01\nscrp 1 2 3 4\nsetv va00 1\nendm"),
              "Object variables: ov01[|y]@6#2 ov02[unused|]#3\n"
              "Install script: va00[all|x]@6#0 va01@7\n"
              "Jump (scrp 1 2 3 4): va00[own|]@9#1\n"
              "Global variables: game \"a\"[|z]#4\n");
    // A script that isn't there any more, or not yet.
    EXPECT_EQ(List("*#VAR scrp 1 2 3 1234 va00 a\n*#VAR va01 b\nrscr\nsetv va00 1"),
              "Removal script: va00@3\nscrp 1 2 3 1234: va00[a|]#0\n");
}

TEST_F(ScriptVariables, AreSharedByScriptsOfTheSameEvent)
{
    EXPECT_EQ(List("scrp 1 2 3 1234\nsetv va00 1\nendm\nscrp 1 2 3 1234\nsetv va00 1\nsetv va01 1\nendm"),
              "scrp 1 2 3 1234: va00@1 va01@5\n");
}

TEST_F(ScriptVariables, CanBeDescribedInAnyScript)
{
    const Keywords keywords = NamedKeywords(syntax);
    const auto describe = [&](std::string_view text) {
        for (const VariableGroup& group : GroupVariables(text, syntax, names)) {
            VarMeta meta = group.variables.front().meta;
            meta.description = "said";
            const std::string after = Apply(std::string(text), PlaceVarMeta(text, meta, keywords).value());
            const std::vector<VarMeta> all = ParseVarMeta(after, keywords);
            const auto found = std::ranges::find(all, meta.key, &VarMeta::key);
            ASSERT_TRUE(found != all.end() && found->description == "said") << text;
            ASSERT_EQ(Code(after), Code(text));
        }
    };
    ReadMutations({"* by me\n*#VAR va00 a -|- b\r\nsetv va00 1\nscrp 1 2 3 4\nsetv game \"a\" va00\nendm",
                   "*#VAR scrp 1 2 3 4 va00 x\nrscr\nsetv name \"b \\\" c\" ov01 * \"\n"},
                  describe);
}

TEST(VariableEdits, ChangeOneLine)
{
    const Keywords keywords = {"game"};
    struct Case
    {
        std::string before;
        std::string chunkName;
        std::string description;
        std::string after;
    };
    const Case cases[] = {
        {"inst", "Mood", "good", "*#VAR ov20 Mood -|- good\ninst"},
        {"* my agent\n*# header\n\ninst", "", "x", "* my agent\n*# header\n*#VAR ov20 -|- x\n\ninst"},
        {"*#VAR ov21 a", "b", "", "*#VAR ov21 a\n*#VAR ov20 b -|- "},
        // In place of the line that counts.
        {"inst\r\n  *#var OV20 a\r\n*#VAR ov20 b", "c", "", "inst\r\n*#VAR ov20 c -|- \r\n*#VAR ov20 b"},
        // Nothing left to say.
        {"*#VAR ov20 a\r\ninst", "", "", "inst"},
        {"inst\n*#VAR ov20 a", "", "", "inst\n"},
        {"inst", "", "", "inst"},
    };
    for (const Case& c : cases) {
        VarMeta meta = DescribeIndexed("ov20", std::nullopt);
        meta.chunkName = c.chunkName;
        meta.description = c.description;
        const std::optional<TextReplacement> edit = PlaceVarMeta(c.before, meta, keywords);
        EXPECT_EQ(edit ? Apply(c.before, *edit) : c.before, c.after);
    }

    VarMeta named = DescribeNamed("GAME", "a");
    named.chunkName = "never written";
    EXPECT_EQ(
        Apply("*#VAR game \"a\" -|- x\ninst", PlaceVarMeta("*#VAR game \"a\" -|- x\ninst", named, keywords).value()),
        "inst");
}

TEST(VariableEdits, ConvertHandwrittenDescriptions)
{
    const std::string script = "* ov00: Hunger\n*#VAR ov02 -|- Fear\n* by me\n* ov01 = Thirst\ninst\n* ov02: fright\n"
                               "* va00: kept\n* ov00: again";
    const auto convert = [&](const std::string& text, std::vector<Definition> chosen, bool asNames) {
        std::string result = text;
        for (const TextReplacement& edit : ConvertDefinitions(text, chosen, asNames, {}))
            result = Apply(result, edit);
        return result;
    };

    std::vector<Definition> definitions = FindConvertibleDefinitions(script, {});
    ASSERT_EQ(definitions.size(), 3U) << "ov02 has metadata already";
    EXPECT_EQ(definitions[1].description, "Thirst");
    definitions.pop_back();
    EXPECT_EQ(convert(script, definitions, false), "*#VAR ov02 -|- Fear\n*#VAR ov00 -|- Hunger\n*#VAR ov01 -|- Thirst\n"
                                                   "* by me\ninst\n* ov02: fright\n* va00: kept\n* ov00: again");
    EXPECT_EQ(convert("* ov00: Hunger", definitions, true), "*#VAR ov00 Hunger -|- \n");

    // The text has changed since the user chose.
    EXPECT_EQ(convert("inst\n* ov00: Sleep\n* ov01 : Thirst\n", definitions, false),
              "*#VAR ov01 -|- Thirst\ninst\n* ov00: Sleep\n");
    EXPECT_EQ(convert("inst\n* ov00: Sleep", definitions, false), "inst\n* ov00: Sleep");
}

} // namespace
