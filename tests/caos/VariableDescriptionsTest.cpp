/*
 * Checks the notes about variables that are kept in a script's comments. ParseVarMetaLine reads
 * one "*#VAR" line into a record, ParseVarMeta collects them from a whole script, and
 * FormatVarMetaLine writes a record back. ParseDefinitions reads looser, handwritten notes
 * instead. Names such as "game" depend on a set of keywords, which NamedKeywords takes from a
 * syntax table.
 */
#include "caos/VariableDescriptions.h"

#include "caos/CAOSSyntax.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace VariableDescriptions;

// Words that stand for a variable together with a quoted name, as in game "x".
const Keywords kKeywords = {"game", "name"};

/// A line's record as "key|chunk name|description"; "-" when it is none.
std::string Describe(std::string_view line)
{
    const auto meta = ParseVarMetaLine(line, kKeywords);
    return meta ? meta->key + '|' + meta->chunkName + '|' + meta->description : "-";
}

TEST(VariableDescriptions, KnowVariables)
{
    // VA, OV and MV need two digits, VAR and OBV one; case doesn't matter.
    for (const char* name : {"VA00", "va99", "Ov07", "MV12", "VAR3", "OBV9"})
        EXPECT_TRUE(IsVariableName(name)) << name;
    for (const char* name : {"VA1", "VA100", "VAX0", "OBV", "GAME", "", "ovr1"})
        EXPECT_FALSE(IsVariableName(name)) << name;
    EXPECT_EQ(IndexedVarScope("VA05"), VarScope::Script);
    EXPECT_EQ(IndexedVarScope("var2"), VarScope::Script);
    EXPECT_EQ(IndexedVarScope("mv00"), VarScope::Object);

    CAOSSyntax syntax;
    ASSERT_TRUE(syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data/c3/caos.syntax"));
    const Keywords keywords = NamedKeywords(syntax);
    EXPECT_TRUE(keywords.contains("game"));
    EXPECT_FALSE(keywords.contains("va00"));
    EXPECT_FALSE(keywords.contains("targ"));
}

TEST(VariableDescriptions, ReadLines)
{
    struct Case
    {
        std::string_view line;
        std::string_view record;
    };
    // The first separator outside quotes splits the line; later ones belong to the description.
    // Script numbers are put in plain form, so "002 +15" becomes "2 15". 4294967305 is 2^32 + 9
    // and must be refused, not wrapped round to 9. An "ov" variable can't follow a script's
    // numbers, as it belongs to an object.
    const Case cases[] = {
        {"*#VAR va00 Eggs -|- Number of eggs laid", "va00|Eggs|Number of eggs laid"},
        {"  *#var  VA00   Big eggs  -|-  a -|- b \r", "va00|Big eggs|a -|- b"},
        {"*#VAR ov07", "ov07||"},
        {"*# VAR va00", "-"},
        {"* #VAR va00", "-"},
        {"*#VAR -|- text", "-"},
        {"*#VAR targ -|- text", "-"},
        {"*#VAR scrp 002 +15 1000 9 va03 Loop counter -|- x", "scrp 2 15 1000 9 va03|Loop counter|x"},
        {"*#VAR scrp 2 15 1000 va03", "-"},
        {"*#VAR scrp 2 15 1000 4294967305 va03", "-"},
        {"*#VAR scrp 2 15 1000 9 ov03", "-"},
        {"*#VAR RSCR va00", "rscr va00||"},
        {R"(*#VAR Game  "a \" -|- b" c -|- d)", R"(game "a \" -|- b"||d)"},
        {R"(*#VAR game "open)", "-"},
        {"*#VAR game x", "-"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Describe(c.line), c.record) << c.line;
}

TEST(VariableDescriptions, WriteLinesThatReadBack)
{
    VarMeta meta;
    meta.key = meta.variable = "va00";
    // The separator is written even when there is nothing on either side of it.
    EXPECT_EQ(FormatVarMetaLine(meta), "*#VAR va00 -|- ");
    // Replacing "-|-" with "-" once turns "-|-|-" into a new separator, so it has to be repeated
    // until a single "-" is left. Otherwise the line would be split in the wrong place when read
    // back.
    meta.chunkName = "Eggs -|-|- laid";
    meta.description = "all\r\nkill targ";
    EXPECT_EQ(FormatVarMetaLine(meta), "*#VAR va00 Eggs - laid -|- all kill targ");

    const std::string named = R"(*#VAR game "a -|- b" -|- d)";
    EXPECT_EQ(FormatVarMetaLine(*ParseVarMetaLine(named, kKeywords)), named);
}

TEST(VariableDescriptions, TheFirstLineAboutAVariableCounts)
{
    // The script is part of the key, so "iscr va00" is a variable of its own, while the second
    // plain "va00" is dropped. Lines count from 0.
    const auto all = ParseVarMeta("inst\n*#VAR va00 a\n*#VAR va00 b\n*#VAR iscr va00 c", kKeywords);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].chunkName, "a");
    EXPECT_EQ(all[0].line, 1);
    EXPECT_EQ(all[1].line, 3);
}

TEST(VariableDescriptions, ReadHandwrittenOnes)
{
    std::string found;
    // A colon, '=', '-' or just a space may come before the text, and one such sign is removed: "-
    // - x" leaves "- x". Notes without a text, names with something attached, a double star,
    // "*#VAR" lines and the second "ov00" give nothing.
    for (const auto& [name, definition] : ParseDefinitions(
             "* ov00: Hunger level\n*OV01 = x\n * ov02 - - x \r\n* ov03\n* ov04x: y\n* ov05.y\n** ov06: x\n"
             "*#VAR ov07 -|- x\n* ov00: again\n* va08 y\n* ov09 -"))
        found += name + '=' + definition.description + '@' + std::to_string(definition.line) + ';';
    EXPECT_EQ(found, "ov00=Hunger level@0;ov01=x@1;ov02=- x@2;va08=y@9;");
}

} // namespace
