/*
 * Checks how FindTokenRoles sorts the tokens of a script into statements, values, comparisons and
 * so on. It returns one role for each token, in the same order, so the tests use one index for
 * both lists. Most expectations are strings of letters made by Roles; the others look at the table
 * entry and the owner that a role carries.
 */
#include "caos/StatementRoles.h"

#include "SampleScripts.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

/// One letter for each token: S statement, n further word of a name, v value, l list, c comparison, a and/or,
/// t literal, j joined to the one before, a dot for comments and line breaks.
std::string Roles(std::string_view script, const CAOSSyntax& syntax, LineBreaks lineBreaks = LineBreaks::Separate)
{
    const auto tokens = TokenizeCAOS(script);
    std::string letters;
    // The kind serves as an index into the letters, so their order must follow the values of the
    // enum.
    for (const TokenRole& role : FindTokenRoles(tokens, syntax, lineBreaks))
        letters += ".Snvlcatj"[role.kind];
    return letters;
}

TEST(StatementRoles, FollowsTheTable)
{
    struct Case
    {
        GameVersion game;
        std::string_view script;
        std::string_view roles;
    };
    // In the first case "rand" is a value that takes 0 and 9 as values of its own before "lt"
    // compares it. After "gsub" the word "doif" is a label, hence t. "1mum" is split into two
    // tokens, the second joined to the first. An unknown word after "new:" counts as part of the
    // name, but the command "inst" starts a statement.
    const Case cases[] = {
        {GameVersion::Creatures3, "doif va00 eq 1 and rand 0 9 lt 5 setv va01 2 endi", "SvcvavvvcvSvvS"},
        {GameVersion::Creatures3, "setv va00 * note\n 5 setv va01 6", "Sv..vSvv"},
        {GameVersion::Creatures3, "new: simp 2 3 4 \"x\", 1 0 0 inst", "SnvvvvvvvS"},
        {GameVersion::Creatures3, "setv va00 prt: from 1 gsub doif inst", "SvvnvStS"},
        {GameVersion::Creatures3, "seta va00 {1 {\"a\" targ} rand 1 2} inst", "SvllllllllllS"},
        {GameVersion::Creatures3, "setv va00 doif va00 = 1 endi",
         "SvSvcvS"}, // a missing value doesn't swallow the next statement
        {GameVersion::Creatures3, "setv va00 {1 2 inst", "SvlllS"},
        {GameVersion::Creatures3, "foo bar \"baz\"", "SSS"},
        {GameVersion::Creatures3, "new: xyzw inst new: inst", "SnSSS"},
        {GameVersion::Creatures3, "doif va00 foo 3", "SvvS"},
        {GameVersion::Creatures1, "new: gene tokn 1mum tokn dad2 var0 sndl hum_ inst", "SnvtjvtvStS"},
        {GameVersion::Creatures1, "dde: gids fmly 2 dde: gids root inst", "SnnvSnnS"},
        {GameVersion::Creatures1, "doif bump bt 8 fade", "SvcvS"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Roles(c.script, InstalledSyntax(c.game)), c.roles) << c.script;
}

TEST(StatementRoles, LineEndsCanEndStatements)
{
    const CAOSSyntax syntax = InstalledSyntax(GameVersion::Creatures3);
    EXPECT_EQ(Roles("setv va00\n5\nnew:\nsimp", syntax), "Sv.v.S.n");
    // Now the 5 on its own line is no longer the value of "setv", and "simp" no longer completes
    // "new:"; both start statements.
    EXPECT_EQ(Roles("setv va00\n5\nnew:\nsimp", syntax, LineBreaks::EndStatements), "Sv.S.S.S");
}

TEST(StatementRoles, KnowsTheWordInItsPlace)
{
    const CAOSSyntax syntax = InstalledSyntax(GameVersion::Creatures3);
    // "attr" is a command and also a value, so the second one must get the other entry.
    const auto tokens = TokenizeCAOS("attr attr new: simp");
    const auto roles = FindTokenRoles(tokens, syntax);
    EXPECT_EQ(roles[0].info, syntax.FindCommand("attr"));
    EXPECT_EQ(roles[1].info, syntax.FindValueInfo("attr"));
    EXPECT_NE(roles[0].info, roles[1].info);
    // Both words of a two-word name point to the entry of the full name.
    EXPECT_EQ(roles[2].info, syntax.FindCommand("new: simp"));
    EXPECT_EQ(roles[3].info, syntax.FindCommand("new: simp"));
}

TEST(StatementRoles, KnowsWhoseParameterAValueIs)
{
    const CAOSSyntax syntax = InstalledSyntax(GameVersion::Creatures3);
    const auto tokens = TokenizeCAOS("altr room targ 5 1 doif va00 eq 3 and rand 4 9 gt 2");
    struct Case
    {
        std::string_view value;
        std::string_view owner;
        std::uint32_t parameter;
    };
    // "room" is itself a value that takes "targ", so 5 is the second parameter of "altr", not the
    // third. Values on the right of a comparison belong to "doif", even after "and".
    const Case cases[] = {{"targ", "room", 0}, {"room", "altr", 0}, {"5", "altr", 1}, {"1", "altr", 2},
                          {"3", "doif", 0},    {"4", "rand", 0},    {"9", "rand", 1}, {"2", "doif", 0}};
    const auto roles = FindTokenRoles(tokens, syntax);
    for (const Case& c : cases) {
        // Finds the first token with this text, so a value may stand in the script just once.
        const auto token = std::ranges::find(tokens, c.value, &CAOSToken::text);
        const TokenRole& role = roles[static_cast<std::size_t>(token - tokens.begin())];
        // Must hold before the owner is used as an index; a token without an owner has kNoOwner.
        ASSERT_LT(role.owner, tokens.size()) << c.value;
        EXPECT_EQ(tokens[role.owner].text, c.owner) << c.value;
        EXPECT_EQ(role.parameter, c.parameter) << c.value;
    }
    EXPECT_EQ(roles[0].owner, TokenRole::kNoOwner);
}

TEST(StatementRoles, DeepNestingCostsNoStack)
{
    // A million open lists would exhaust the stack if each one cost a recursive call. With "outv"
    // they make 1000001 tokens.
    const std::string script = "outv " + std::string(1000000, '{');
    EXPECT_EQ(FindTokenRoles(TokenizeCAOS(script), InstalledSyntax(GameVersion::Creatures3)).size(), 1000001U);
}

} // namespace
