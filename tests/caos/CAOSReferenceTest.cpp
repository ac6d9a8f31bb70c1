#include "caos/CAOSReference.h"

#include "core/GameVersion.h"
#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

CAOSCommandInfo Word(const char* name, CAOSTokenType type, const char* params, const char* description)
{
    CAOSCommandInfo info;
    info.name = name;
    info.type = type;
    info.paramTypes = params;
    info.category = "agents";
    info.description = description;
    return info;
}

/// "targ" both sets and gives an agent; "secr" is kept out of the reference.
CAOSSyntax SampleTable()
{
    CAOSSyntax syntax;
    syntax.AddEntry(Word("targ", CAOSTokenType::Command, "a", "Chooses.<br>See @#ownr@."));
    syntax.AddEntry(Word("targ", CAOSTokenType::RValue, "", "The chosen agent."));
    syntax.AddEntry(Word("secr", CAOSTokenType::Command, "", "X"));
    syntax.AddEntry(Word("new: simp", CAOSTokenType::Command, "ii", ""));
    CAOSCommandInfo newer = Word("wait", CAOSTokenType::Command, "i", "Waits.");
    newer.paramText = "ticks";
    newer.tickBehavior = "next";
    newer.ceOnly = true;
    syntax.AddEntry(newer);
    return syntax;
}

std::vector<std::string> Names(const CAOSReference& reference)
{
    std::vector<std::string> names;
    for (const CAOSReferenceEntry& entry : reference.Entries())
        names.push_back(entry.name);
    return names;
}

} // namespace

TEST(CAOSReference, ComesFromTheCommandTable)
{
    CAOSReference reference;
    reference.LoadFromSyntax(SampleTable());
    EXPECT_THAT(Names(reference), ElementsAre("new: simp", "targ", "wait"));

    const CAOSReferenceEntry* targ = reference.Find("TARG");
    ASSERT_TRUE(targ);
    EXPECT_EQ(targ->syntax, "TARG a");
    EXPECT_EQ(targ->description, "Chooses.<br>See @#ownr@.");
    EXPECT_EQ(targ->plainDescription, "Chooses.\nSee ownr.");
    EXPECT_EQ(targ->typeText, "command");
    EXPECT_EQ(targ->altSyntax, "TARG");
    EXPECT_EQ(targ->altTypeText, "rvalue");
    EXPECT_EQ(targ->altDescription, "The chosen agent.");
    EXPECT_FALSE(targ->ceOnly);

    const CAOSReferenceEntry* wait = reference.Find("wait");
    ASSERT_TRUE(wait);
    EXPECT_EQ(wait->syntax, "WAIT ticks");
    EXPECT_EQ(wait->tickBehavior, "next");
    EXPECT_EQ(wait->altTypeText, "");
    EXPECT_TRUE(wait->ceOnly);

    EXPECT_TRUE(reference.Find("NEW: SIMP"));
    EXPECT_FALSE(reference.Find("new:  simp"));
    EXPECT_FALSE(reference.Find(" targ"));
    EXPECT_FALSE(reference.Find("secr"));
}

TEST(CAOSReference, ReadsReferenceFiles)
{
    CAOSReference reference;
    reference.LoadText("syntax: before the first header\n"
                       "[targ]\nold\n"
                       "[TARG]  \r\n\nsyntax:A\nsyntax: TARG agent\nSyntax: OTHER\n# comment\n[abc] def\n\nend\t\n\n \n"
                       "[] \nnobody's text\n"
                       "[only here]\nSYNTAX:  two\nText",
                       SampleTable());
    EXPECT_THAT(Names(reference), ElementsAre("only here", "targ"));

    const CAOSReferenceEntry* targ = reference.Find("targ");
    ASSERT_TRUE(targ);
    EXPECT_EQ(targ->syntax, "TARG agent");
    EXPECT_EQ(targ->description, "syntax:A\nSyntax: OTHER\n[abc] def\n\nend\t");
    EXPECT_EQ(targ->paramTypes, "a");
    EXPECT_EQ(targ->category, "agents");
    EXPECT_EQ(targ->plainDescription, "Chooses.\nSee ownr.");
    EXPECT_EQ(targ->altDescription, "The chosen agent.");

    const CAOSReferenceEntry* other = reference.Find("only here");
    ASSERT_TRUE(other);
    EXPECT_EQ(other->syntax, " two");
    EXPECT_EQ(other->typeText, "");
}

TEST(CAOSReference, WithoutAFileTakesTheCommandTable)
{
    const TemporaryFolder folder;
    CAOSReference reference;
    reference.Load(folder.Write("caos.reference", "[last game]\nText"), SampleTable());
    EXPECT_THAT(Names(reference), ElementsAre("last game"));
    reference.Load(folder.Path() / "missing", SampleTable());
    EXPECT_THAT(Names(reference), ElementsAre("new: simp", "targ", "wait"));
}

TEST(CAOSReference, DescribesNumberedVariablesOnce)
{
    CAOSReference reference;
    reference.LoadText("[va00]\nVariables\n[ov00]\nOf targ\n[ov07]\nSeven\n", CAOSSyntax());
    const std::pair<const char*, const char*> cases[] = {{"VA17", "va00"}, {"ov99", "ov00"}, {"ov07", "ov07"},
                                                         {"mv01", ""},     {"va1x", ""},     {"va001", ""}};
    for (const auto& [name, found] : cases) {
        const CAOSReferenceEntry* entry = reference.Find(name);
        EXPECT_EQ(entry ? entry->name : "", found) << name;
    }
}

TEST(CAOSReference, EveryWordOfTheShippedTablesHasHelp)
{
    for (GameVersion game : kAllGames) {
        const std::filesystem::path folder = std::filesystem::path(VELK_SOURCE_DIR "/data") / GameFolderName(game);
        CAOSSyntax syntax;
        ASSERT_TRUE(syntax.Load(folder / "caos.syntax"));
        CAOSReference fromTable;
        fromTable.LoadFromSyntax(syntax);
        CAOSReference fromFile;
        fromFile.Load(folder / "caos.reference", syntax);

        for (const CAOSReference* reference : {&fromTable, &fromFile}) {
            SCOPED_TRACE(folder.string() + (reference == &fromFile ? "/caos.reference" : "/caos.syntax"));
            const auto hasEntry = [&](const std::string& name) {
                EXPECT_TRUE(reference->Find(name)) << "No help for " << name;
                return true;
            };
            for (const std::string& name : syntax.AllNames())
                hasEntry(name); // Numbered variables share one.
            for (const CAOSReferenceEntry& entry : reference->Entries()) {
                EXPECT_TRUE(syntax.FindCommand(entry.name)) << "No such command: " << entry.name;
                EXPECT_FALSE(entry.description.empty()) << entry.name;
                CAOSReference::FormatHelpAsHtml(entry.description, hasEntry);
                CAOSReference::FormatHelpAsHtml(entry.altDescription, hasEntry);
            }
        }
        for (const CAOSReferenceEntry& entry : fromFile.Entries())
            EXPECT_EQ(SplitSyntax(entry.syntax, entry.name).parameters.size(), entry.paramTypes.size())
                << folder << ": " << entry.syntax;
    }
}

TEST(CAOSReference, SurvivesDamagedFiles)
{
    const CAOSSyntax syntax = SampleTable();
    ReadMutations({"# c\n[targ]\nsyntax: TARG agent\nText <br> @#ownr@\n", "[new: simp]\r\n\nText\r\n[wait]\nx"},
                  [&](std::string_view text) {
                      CAOSReference reference;
                      reference.LoadText(text, syntax);
                      EXPECT_LE(reference.Entries().size(), text.size() / 3);
                      for (const CAOSReferenceEntry& entry : reference.Entries())
                          EXPECT_EQ(reference.Find(entry.name), &entry);
                  });
}
