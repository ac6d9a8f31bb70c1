/*
 * Turns the results of FindBlockPartners and FindFoldLevels into short strings, so that a test
 * compares one literal. Partners finds its word by a bar in the script, and Folds reads the level
 * bits of the text control.
 */
#include "editor/CodeBlocks.h"

#include "caos/SampleScripts.h"
#include "editor/Folding.h"

#include <gtest/gtest.h>
#include <wx/stc/stc.h>

#include <algorithm>

namespace {

/// The words that belong to the block word which starts at "|", each with its place among all block words.
std::string Partners(std::string script)
{
    const std::size_t start = script.find('|');
    script.erase(start, 1);
    const std::vector<BlockWord> words = FindBlockWords(script, Creatures3Syntax());
    const auto place = [&](const BlockWord& word) {
        return std::ranges::find(words, word.start, &BlockWord::start) - words.begin();
    };
    std::string result;
    // place compares nothing but the start, so the made-up word needs no end. The bar has to stand
    // right before a block word, or the index would be one past the last word.
    for (const BlockWord& partner : FindBlockPartners(words, static_cast<std::size_t>(place({start, 0, {}})))) {
        result += script.substr(partner.start, partner.end - partner.start);
        result += std::to_string(place(partner)) + ' ';
    }
    return result;
}

TEST(CodeBlocks, FindsTheWordsOfABlock)
{
    EXPECT_EQ(Partners("|doif 1 eq 1\nelif 2 eq 2\nELSE\nendi"), "elif1 ELSE2 endi3 ");
    // Partners come nearest first going back, and then forward: elif is word 1, doif word 0 and
    // endi word 3.
    EXPECT_EQ(Partners("doif 1 eq 1\nelif 2 eq 2\n|else\nendi"), "elif1 doif0 endi3 ");
    EXPECT_EQ(Partners("doif 1 eq 1\ndoif 2 eq 2\nelse\nendi\n|endi"), "doif0 ");
    EXPECT_EQ(Partners("doif 1 eq 1\n|doif 2 eq 2\nelse\nendi\nelse\nendi"), "else2 endi3 ");
    // nscn has index 1, so neither the label after gsub nor the text in quotes was counted as a
    // block word.
    EXPECT_EQ(Partners("|enum 1 2 3\ngsub next\nouts \"next\" * next\nnscn"), "nscn1 ");
    EXPECT_EQ(Partners("inst\n|endi"), "");
}

/// One character for each line: its depth, followed by "+" where a fold begins.
std::string Folds(std::string_view script)
{
    std::string result;
    for (const int level : FindFoldLevels(script, Creatures3Syntax())) {
        result += std::to_string((level & wxSTC_FOLDLEVELNUMBERMASK) - wxSTC_FOLDLEVELBASE);
        if (level & wxSTC_FOLDLEVELHEADERFLAG)
            result += '+';
    }
    return result;
}

TEST(Folding, FoldsBlocks)
{
    EXPECT_EQ(Folds("doif 1 eq 1\ninst\nendi\ninst"), "0+100");
    EXPECT_EQ(Folds("doif 1 eq 1\ninst\nelse\ninst\nendi"), "0+10+10");
    EXPECT_EQ(Folds("endi\nnext\ninst"), "000");
    // A block on one line doesn't end the fold around it.
    EXPECT_EQ(Folds("reps 2\ndoif 1 eq 1 inst endi\ninst\nrepe"), "0+1+10");
}

TEST(Folding, FoldsDescriptionsAtTheTop)
{
    EXPECT_EQ(Folds("* x\n*# a\n*# b\n*# c\n\n*# d\ninst\n*# e"), "00+1100+00");
}

TEST(Folding, StaysWithinTheLevelsThatTheControlKnows)
{
    std::string script;
    for (int i = 0; i < 4000; ++i)
        script += "subr x\n";
    // The mask is 4095 and the base 1024, which leaves 3071 levels. 4000 open blocks go past that,
    // so the level has to stop at the mask.
    EXPECT_EQ(FindFoldLevels(script, Creatures3Syntax()).back(), wxSTC_FOLDLEVELNUMBERMASK);
}

} // namespace
