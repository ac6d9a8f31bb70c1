#include "patches/core/WorldPatch.h"

#include "patches/core/PatchCatalog.h"
#include "patches/core/PatchEvaluation.h"
#include "patches/core/PatchPlan.h"

#include <gmock/gmock.h>

#include <dlfcn.h>

using namespace WorldPatch;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr std::string_view kExpectedItem = "expected needs, edit, add, remove, cob, genome or run";

std::string ErrorAt(std::string_view line, std::string_view message)
{
    return "line \"" + std::string(line) + "\": " + std::string(message);
}

std::vector<std::string> Errors(std::string_view text)
{
    return ParsePatch(text).errors;
}

TEST(WorldPatch, ReadsEveryKindOfItem)
{
    const PatchFile file = ParsePatch("* TITLE: Kinder balls\r\n"
                                      "* just a comment\r\n"
                                      "\r\n"
                                      "EDIT +2 013 5 9 the ball\r\n"
                                      "-  setv va00 1\r\n"
                                      "* between the lines\r\n"
                                      "+ setv va00 2\r\n"
                                      "- stim writ norn 1\r\n"
                                      "+\r\n"
                                      "cob Remove  Big Ball \r\n"
                                      "- a\r\n"
                                      "+ b\r\n"
                                      "add 2 13 5 10\r\n"
                                      "inst\r\n"
                                      "* not part of it\r\n"
                                      "\trun\r\n"
                                      ",endm\r\n"
                                      "ENDM\r\n"
                                      "snde ball,endm\r\n"
                                      "remove 2 13 5 11\r\n"
                                      "- one\r\n"
                                      "- two\r\n"
                                      "remove 2 13 5 12\r\n"
                                      "genome ron1 Ron2\r\n"
                                      "genome Hatchery\r\n"
                                      "gene 1 2 3\r\n"
                                      "codon 0 10 20\r\n"
                                      "codon 300 +1 2\r\n"
                                      "add gene 1 2 3 4 5 6 7\r\n"
                                      "+ 8 9 255\r\n"
                                      "genome bengal\r\n"
                                      "gene 4 5 6\r\n"
                                      "codon 1 2 3\r\n"
                                      "Run ignored\r\n"
                                      "  edit 1 2 3 4\r\n"
                                      "mesg writ norn 0\r\n");

    EXPECT_THAT(file.errors, IsEmpty());
    EXPECT_EQ(file.metadata.title, "Kinder balls");
    EXPECT_EQ(file.run, "edit 1 2 3 4,mesg writ norn 0");

    ASSERT_EQ(file.ops.size(), 4u);
    EXPECT_EQ(file.ops[0].kind, ScriptOpKind::Edit);
    EXPECT_EQ(file.ops[0].classifier, "2 13 5 9");
    EXPECT_THAT(file.ops[0].hunks, ElementsAre(Hunk{" setv va00 1", "setv va00 2"}, Hunk{"stim writ norn 1", ""}));
    EXPECT_EQ(file.ops[1].kind, ScriptOpKind::Add);
    EXPECT_EQ(file.ops[1].caos, "inst,run,,endm,ENDM,snde ball,endm");
    EXPECT_EQ(file.ops[2].kind, ScriptOpKind::Remove);
    EXPECT_THAT(file.ops[2].hunks, ElementsAre(Hunk{"one", ""}, Hunk{"two", ""}));
    EXPECT_THAT(file.ops[3].hunks, IsEmpty());

    ASSERT_EQ(file.cobEdits.size(), 1u);
    EXPECT_EQ(file.cobEdits[0].agentName, "Big Ball");
    EXPECT_THAT(file.cobEdits[0].hunks, ElementsAre(Hunk{"a", "b"}));

    ASSERT_EQ(file.genomeEdits.size(), 2u);
    const GenomeEdit& edit = file.genomeEdits[0];
    ASSERT_EQ(edit.targets.size(), 2u);
    EXPECT_THAT(edit.targets[0].names, ElementsAre("ron1", "Ron2"));
    EXPECT_TRUE(edit.targets[1].hatchery);
    ASSERT_EQ(edit.geneOps.size(), 2u);
    ASSERT_EQ(edit.geneOps[0].codonEdits.size(), 2u);
    EXPECT_EQ(edit.geneOps[0].codonEdits[1].codon, 300);
    EXPECT_EQ(edit.geneOps[1].kind, GeneOpKind::Add);
    EXPECT_THAT(edit.geneOps[1].header, ElementsAre(4, 5, 6, 7));
    EXPECT_THAT(edit.geneOps[1].codons, ElementsAre(8, 9, 255));
}

TEST(WorldPatch, ReportsWhatIsWrongWithALine)
{
    const std::string longLine(60, 'x');
    const struct
    {
        std::string text;
        std::vector<std::string> errors;
    } cases[] = {
        {"", {}},
        {"* only\n\n  * comments", {}},
        {longLine, {ErrorAt(longLine.substr(0, 40), kExpectedItem)}},
        {"edit 2 13 5\n- a\n+ b",
         {ErrorAt("edit 2 13 5", "Enter the family, genus, species, and event numbers."), ErrorAt("- a", kExpectedItem),
          ErrorAt("+ b", kExpectedItem)}},
        {"remove 1 2 3 2147483648",
         {ErrorAt("remove 1 2 3 2147483648", "Enter the family, genus, species, and event numbers.")}},
        {"edit 1 2 3 4\n- a\nremove 1 2 3 5",
         {ErrorAt("edit 1 2 3 4", "\"-\" line has no \"+\" line after it"),
          ErrorAt("edit 1 2 3 4", "edit has no \"-\" lines")}},
        {"add 1 2 3 4\ninst", {ErrorAt("add 1 2 3 4", "script has no endm")}},
        {"needs 1 2 3 4\n+\n+ x\nremove 1 2 3 5", {ErrorAt("needs 1 2 3 4", "empty \"+\" line")}},
        {"needs 1 2 3 4\ncob remove x\n- a\n+ b\ngenome x\ngene 1 2 3\ncodon 1 2 3",
         {"needs lines with no operations or run section", "cob lines in a file with needs lines",
          "genome lines in a file with needs lines"}},
        {"cob remove", {ErrorAt("cob remove", "expected cob remove and an agent name")}},
        {"cob remove x", {ErrorAt("cob remove x", "cob remove has no \"-\" lines")}},
        {"gene 1 2 3", {ErrorAt("gene 1 2 3", "gene line before any genome line")}},
        {"codon 1 2 3", {ErrorAt("codon 1 2 3", "codon line outside a gene")}},
        {"genome", {ErrorAt("genome", "expected genome names or hatchery")}},
        {"genome a.gen b:c d\ngene 1 2 3\ncodon 1 2 3",
         {ErrorAt("genome a.gen b:c d", "a genome is named without a folder or extension"),
          ErrorAt("genome a.gen b:c d", "a genome is named without a folder or extension")}},
        {"genome hatchery x",
         {ErrorAt("genome hatchery x", "hatchery takes no names"),
          "genome lines with no gene or add lines after them"}},
        {"genome a\ngene 1 2 256",
         {ErrorAt("gene 1 2 256", "expected a type, a subtype and an id"),
          "genome lines with no gene or add lines after them"}},
        {"genome a\ngene 1 2 3\ncodon -1 2 3",
         {ErrorAt("codon -1 2 3", "expected a codon number, its old value and its new value"),
          ErrorAt("gene 1 2 3", "gene has no codon lines")}},
        {"genome a\ngene 1 2 3\ncodon 1 2 2\ncodon 1 2 3\ncodon 1 3 4",
         {ErrorAt("codon 1 2 2", "the old and new values are the same"),
          ErrorAt("codon 1 2 3", "a second line for this codon"),
          ErrorAt("codon 1 3 4", "a second line for this codon"),
          ErrorAt("codon 1 3 4", "a second line for this codon")}},
        {"genome a\nadd gene 1 2 3 4 5 6 7\n+ 1 300",
         {ErrorAt("add gene 1 2 3 4 5 6 7", "add gene needs a \"+\" line of codons after it"),
          ErrorAt("+ 1 300", kExpectedItem), "genome lines with no gene or add lines after them"}},
    };
    for (const auto& [text, errors] : cases)
        EXPECT_EQ(Errors(text), errors) << text;
}

TEST(WorldPatch, StopsCollectingErrorsAtAThousand)
{
    std::string text = "genome a\ngene 1 2 3\n";
    for (int i = 0; i < 50000; ++i)
        text += "codon 1 2 3\n";
    const PatchFile file = ParsePatch(text);
    EXPECT_EQ(file.errors.size(), 1000u);
    EXPECT_EQ(file.genomeEdits[0].geneOps[0].codonEdits.size(), 50000u);
}

TEST(WorldPatch, ReadsTheHeader)
{
    const std::string text = "* Title: One\r\n"
                             "* by somebody\r\n"
                             "\r\n"
                             "*DESCRIPTION: first: part\r\n"
                             "* DESCRIPTION: second part\r\n"
                             "* requires: 01_base.patch\r\n"
                             "* DEFAULT: OFF\r\n"
                             "* SETTING: BallKindness\r\n"
                             "* Author: somebody\r\n"
                             "edit 1 2 3 4\r\n"
                             "* TITLE: not this\r\n";
    const Metadata metadata = ParseMetadata(text);
    EXPECT_EQ(metadata.title, "One");
    EXPECT_THAT(metadata.description, ElementsAre("first: part", "second part"));
    EXPECT_THAT(metadata.required, ElementsAre("01_base.patch"));
    EXPECT_FALSE(metadata.defaultOn);
    EXPECT_EQ(metadata.setting, "BallKindness");
    EXPECT_THAT(metadata.errors, IsEmpty());

    EXPECT_EQ(WithoutMetadata(text),
              "* by somebody\r\n\r\n* Author: somebody\r\nedit 1 2 3 4\r\n* TITLE: not this\r\n");
}

TEST(WorldPatch, ReportsWhatIsWrongWithTheHeader)
{
    const Metadata metadata = ParseMetadata("* TITLE:\n"
                                            "* TITLE: a\n"
                                            "* TITLE: b\n"
                                            "* DEFAULT: perhaps\n"
                                            "* DEFAULT: off\n"
                                            "* SETTING: two words\n"
                                            "* SETTING: one\n"
                                            "* SETTING: two words\n");
    EXPECT_EQ(metadata.title, "a");
    EXPECT_TRUE(metadata.defaultOn);
    EXPECT_EQ(metadata.setting, "one");
    EXPECT_THAT(metadata.errors, ElementsAre(ErrorAt("* TITLE:", "Enter a value after the colon."),
                                             ErrorAt("* TITLE: b", "Use only one TITLE line."),
                                             ErrorAt("* DEFAULT: perhaps", "expected on or off"),
                                             ErrorAt("* DEFAULT: off", "a second DEFAULT line"),
                                             ErrorAt("* SETTING: two words", "expected one registry value name"),
                                             ErrorAt("* SETTING: two words", "a second SETTING line")));
}

TEST(WorldPatch, CutsCaosSourcesIntoWhatTakesEffect)
{
    EXPECT_THAT(ParseCos("inst,scrx 2 13 5 9 , doif va00 eq 1\n scrx 1 2 3 4,endi\n"
                         "* comment\n"
                         "SCRP 2 13 5 +9\n"
                         "  setv va00 1, doif\n"
                         "endm\n"
                         "scrp 2 13 x 9,endm\n"
                         "endi,scrx 1 2 3 4\n"
                         "scrp 2 13 5 10\n"
                         "inst"),
                ElementsAre("inst", "scrx 2 13 5 9", "doif va00 eq 1,scrx 1 2 3 4,endi", "scrx 2 13 5 9",
                            "SCRP 2 13 5 +9,setv va00 1, doif,endm", "scrp 2 13 x 9,endm", "endi,scrx 1 2 3 4",
                            "scrx 2 13 5 10", "scrp 2 13 5 10,inst"));
    EXPECT_THAT(ParseCos("\n* nothing\n"), IsEmpty());
}

/// The name under which other programs find a function of this one; empty when they can't.
template<typename Function>
std::string ExportedName(Function* function)
{
    Dl_info info;
    void* const address = reinterpret_cast<void*>(function);
    return dladdr(address, &info) && info.dli_saddr == address ? info.dli_sname : "";
}

TEST(WorldPatch, IsVisibleToOtherTools)
{
    EXPECT_THAT(std::vector({ExportedName(ParsePatch), ExportedName(ParseMetadata), ExportedName(WithoutMetadata),
                             ExportedName(ParseCos), ExportedName(Evaluate), ExportedName(PlanFile),
                             ExportedName(ApplyChange), ExportedName(Reversible), ExportedName(Reversed),
                             ExportedName(ResolveChoices), ExportedName(ContentHash), ExportedName(RunHash)}),
                testing::Each(testing::StartsWith("_ZN10WorldPatch")));
}

} // namespace
