#include "commandline/HistoryBrowse.h"

#include <gtest/gtest.h>

namespace {

const std::vector<std::string> kEntries = {"outv 2", "/greet a", "targ norn", "/GREET", "/greeting", "outv 1"};

/// Where steps back ("-") and forward ("+") lead: the last letter of each entry, or "." where there is none.
std::string Walk(HistoryBrowse browse, std::string_view steps)
{
    std::string entries;
    for (const char step : steps) {
        const std::string* entry = browse.Step(kEntries, step == '-' ? Direction::Back : Direction::Forward);
        entries += entry ? entry->back() : '.';
    }
    return entries;
}

TEST(HistoryBrowse, ShowsWhatBeginsLikeTheTextFromTheNewestOn)
{
    EXPECT_EQ(Walk({"outv", HistoryBrowse::Fit::Beginning}, "---++"), "21.2.");
    EXPECT_EQ(Walk({"", HistoryBrowse::Fit::Beginning}, "-------"), "2anTg1.");
    EXPECT_EQ(Walk({"OUTV", HistoryBrowse::Fit::Beginning}, "-"), ".");
}

TEST(HistoryBrowse, ShowsWhatWasDoneWithTheSameSnippet)
{
    EXPECT_EQ(Walk({"/Greet", HistoryBrowse::Fit::FirstWord}, "---+"), "aT.a");
}

TEST(HistoryBrowse, SurvivesAnotherHistory)
{
    HistoryBrowse browse("", HistoryBrowse::Fit::Beginning);
    for (int i = 0; i < 5; ++i)
        browse.Step(kEntries, Direction::Back);
    EXPECT_EQ(browse.Step({"one"}, Direction::Back), nullptr);
    EXPECT_EQ(browse.Step({"one"}, Direction::Forward), nullptr);
}

} // namespace
