#include "commandline/CaosForms.h"

#include "caos/CAOSSyntax.h"
#include "ui/CAOSStyles.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

CAOSSyntax LoadSyntax(GameVersion game)
{
    CAOSSyntax syntax;
    EXPECT_TRUE(syntax.Load(std::filesystem::path(VELK_SOURCE_DIR "/data") / GameFolderName(game) / "caos.syntax"));
    return syntax;
}

void AddValue(CAOSSyntax& syntax, const char* name, CAOSTokenType type, bool isText = false)
{
    CAOSCommandInfo info;
    info.name = name;
    info.type = type;
    info.stringValued = isText;
    syntax.AddEntry(info);
}

/// As the engines write their tables: they tell texts from numbers.
CAOSSyntax LoadMarkedSyntax()
{
    CAOSSyntax syntax = LoadSyntax(GameVersion::Creatures3);
    AddValue(syntax, "title", CAOSTokenType::RValue, true);
    AddValue(syntax, "either", CAOSTokenType::RValue);
    AddValue(syntax, "either", CAOSTokenType::RValue, true);
    AddValue(syntax, "long", CAOSTokenType::Prefix);
    AddValue(syntax, "long text", CAOSTokenType::RValue, true);
    return syntax;
}

} // namespace

TEST(CaosForms, PutsSubstitutionsIntoALine)
{
    class Words : public CommandLineWords
    {
        bool IsBuiltinCommand(std::string_view) const override { return false; }
        bool IsSnippet(std::string_view) const override { return false; }
        std::optional<Substitution> MatchSubstitution(std::string_view name) const override
        {
            return name.starts_with("pi") ? std::optional(Substitution{2, "$pi 3"}) : std::nullopt;
        }
    };
    const std::pair<const char*, const char*> cases[] = {
        {"outv $pi", "outv $pi 3"}, {"$pixel", "$pi 3xel"}, {"$$pi $$$", "$pi $$"}, {"$other $", "$other $"}, {"", ""},
    };
    for (const auto& [text, expanded] : cases)
        EXPECT_EQ(ExpandSubstitutions(text, Words()), expanded) << text;
}

TEST(CaosForms, PrintsWhatIsNoScript)
{
    struct Case
    {
        GameVersion game;
        const char* line;
        bool evaluate;
        std::vector<std::string> forms;
    };
    const GameVersion c1 = GameVersion::Creatures1, c2 = GameVersion::Creatures2, c3 = GameVersion::Creatures3;
    const Case cases[] = {
        {c3, "outv 6", false, {"outv 6"}},
        {c3, "6", true, {"outv 6"}},
        {c3, "-1", false, {"outv -1"}},
        {c3, "\"hello\"", true, {"outs \"hello\""}},
        {c3, "nonsense", false, {"nonsense"}},
        {c3, "nonsense", true, {"outv nonsense"}},
        {c1, "6", true, {"dde: putv 6"}},
        {c2, "[hello]", true, {"dde: puts [hello]"}},
        // Nothing in these tables tells a text from a number.
        {c3, "posx", false, {"outv posx", "outs posx"}},
        {c2, "posl", true, {"dde: putv posl"}},
    };
    for (const Case& c : cases) {
        const CAOSSyntax syntax = LoadSyntax(c.game);
        EXPECT_THAT(FindCaosForms(c.line, c.evaluate, {syntax, c.game, false}), ElementsAreArray(c.forms)) << c.line;
    }
    const CaosDialect unknown = {CAOSSyntax(), GameVersion::Unknown, false};
    EXPECT_THAT(FindCaosForms("posx", true, unknown), ElementsAre("outv posx"));
    EXPECT_THAT(FindCaosForms("posx", false, unknown), ElementsAre("posx"));
}

TEST(CaosForms, PrintsAValueAsTheKindThatItHas)
{
    const CAOSSyntax syntax = LoadMarkedSyntax();
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"posx", {"outv posx"}},
        {"TITLE", {"outs TITLE"}},
        {"long  text", {"outs long  text"}},
        {"either", {"outv either", "outs either"}},
        {"va00", {"outv va00", "outs va00"}},
        {"game \"score\"", {"outv game \"score\"", "outs game \"score\""}},
    };
    for (const auto& [line, forms] : cases)
        EXPECT_THAT(FindCaosForms(line, true, {syntax, GameVersion::Creatures3, false}), ElementsAreArray(forms));

    const CaosDialect extended = {syntax, GameVersion::Creatures3, true};
    EXPECT_THAT(FindCaosForms("va00", true, extended), ElementsAre("outm va00", "outv va00", "outs va00"));
    EXPECT_THAT(FindCaosForms("posx", true, extended), ElementsAre("outv posx"));
}

TEST(CaosForms, OnlyWhatLacksATargetTakesThePointersAgent)
{
    CAOSSyntax syntax = LoadSyntax(GameVersion::Creatures3);
    const CaosDialect dialect = {syntax, GameVersion::Creatures3, false};
    EXPECT_EQ(FindPointerTarget("outv posx", dialect), "targ hots ");
    for (const char* caos : {"targ null outv posx", "TARG null outv posx", "scrp 1 2 3 4 endm", "nonsense"})
        EXPECT_EQ(FindPointerTarget(caos, dialect), "") << caos;

    // What came before the command that lacks a target has been done already.
    for (const char* caos : {"mvto 1 1", "outv posx outs \" \" outv posy", "outv 1 mvto 1 1"})
        EXPECT_EQ(FindPointerTarget(caos, dialect), "targ hots ") << caos;
    for (const char* caos : {"addv game \"money\" 10 mvto 1 1", "outv 1 addv game \"money\" 10 mvto 1 1"})
        EXPECT_EQ(FindPointerTarget(caos, dialect), "") << caos;

    AddValue(syntax, "hotr", CAOSTokenType::ObjRef);
    EXPECT_EQ(FindPointerTarget("outv posx", dialect), "targ hots ");
    EXPECT_EQ(FindPointerTarget("outv posx", {syntax, GameVersion::Creatures3, true}), "targ hotr ");
    EXPECT_EQ(FindPointerTarget("outv posx", {CAOSSyntax(), GameVersion::Creatures3, false}), "");
}
