/*
 * Feeds small scripts to two planners, one splitting a file into chosen sections for a given game,
 * the other taking the file whole, and compares the plans they return. A plan carries either
 * ordered steps, each with a label and a command, or an error and no steps. Accepted scripts pass
 * through Commands, which flattens the steps to strings so that label, text and order are compared
 * together.
 */
#include "controller/InjectPlan.h"

#include "core/GameText.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr InjectChoice kAll = {.install = true, .events = true, .remove = true};

std::vector<std::string> Commands(const InjectPlan& plan)
{
    EXPECT_EQ(plan.error, "");
    std::vector<std::string> commands;
    for (const InjectStep& step : plan.steps)
        commands.push_back(step.label + ": " + step.command);
    return commands;
}

TEST(InjectPlan, SendsSectionsAsEachGameTakesThem)
{
    // The remove section stands first in the file but is sent last, and events go ahead of
    // install. Creatures 3 keeps line breaks and comments, moving the one behind a header to its
    // own line. Creatures 2 loses comments and gets commas for line breaks, with a space after the
    // header.
    const wxString script =
        L"* Toy\nrscr\n  scrx 2 3 4 9\nscrp 2 3 4 9 * touched\n  outv 1\n  * done\nendm\niscr\ninst\n"
        L"outs \"\u00e9\"\nscrp 2 3 4 10\n* nothing\nendm\n";
    EXPECT_THAT(Commands(PlanSectionInjection(script, GameVersion::Creatures3, kAll)),
                ElementsAre("Event 2 3 4 9: scrp 2 3 4 9\n * touched\n  outv 1\n  * done\nendm",
                            "Event 2 3 4 10: scrp 2 3 4 10\n\n* nothing\nendm", "Install: \ninst\nouts \"\xe9\"",
                            "Remove: \n  scrx 2 3 4 9"));
    EXPECT_THAT(Commands(PlanSectionInjection(script, GameVersion::Creatures2, kAll)),
                ElementsAre("Event 2 3 4 9: scrp 2 3 4 9 outv 1,endm", "Event 2 3 4 10: scrp 2 3 4 10 endm",
                            "Install: inst,outs \"\xe9\"", "Remove: scrx 2 3 4 9"));
}

TEST(InjectPlan, TakesOnlyTheChosenSections)
{
    const wxString script = "inst\nscrp 1 2 3 4\nendm\nrscr\nscrx 1 2 3 4";
    const auto labels = [&](const InjectChoice& choice) {
        std::string text;
        // The temporary plan lives until the loop ends, because the range binds directly to its
        // steps member.
        for (const InjectStep& step : PlanSectionInjection(script, GameVersion::Creatures3, choice).steps)
            text += step.label + ";";
        return text;
    };
    EXPECT_EQ(labels({.install = true}), "Install;");
    EXPECT_EQ(labels({.events = true}), "Event 1 2 3 4;");
    EXPECT_EQ(labels({.install = true, .events = true}), "Event 1 2 3 4;Install;");
    EXPECT_EQ(labels({.remove = true}), "Remove;");
}

TEST(InjectPlan, SendsNothingOfAFileThatIsWrong)
{
    // 1 2 3 5 repeats sooner, yet the error names 1 2 3 4, whose first copy stands earlier. With
    // install alone chosen, the repeated events aren't sent and don't block the plan.
    const wxString twice = "iscr\ninst\nscrp 1 2 3 4\nendm\nscrp 1 2 3 5\nendm\nscrp 1 2 3 5\nendm\nscrp 1 2 3 4\nendm";
    const InjectPlan plan = PlanSectionInjection(twice, GameVersion::Creatures3, kAll);
    EXPECT_THAT(plan.steps, IsEmpty());
    EXPECT_EQ(plan.error, "Event script 1 2 3 4 appears more than once in this file. Nothing was injected.");
    EXPECT_THAT(Commands(PlanSectionInjection(twice, GameVersion::Creatures3, {.install = true})),
                ElementsAre("Install: \ninst"));

    EXPECT_EQ(PlanSectionInjection("\n* note\n", GameVersion::Creatures3, kAll).error, "No script sections found.");

    const wxString greek = L"outs \"\u03b1\"";
    for (const InjectPlan& refused :
         {PlanSectionInjection(greek, GameVersion::Creatures3, kAll), PlanWholeInjection(greek)})
    {
        EXPECT_THAT(refused.steps, IsEmpty());
        EXPECT_EQ(refused.error, "Not injected. " + UnmappableGameTextMessage(L"\u03b1"));
    }
}

TEST(InjectPlan, SendsNothingThatAGameWouldReadInPart)
{
    EXPECT_THAT(Commands(PlanSectionInjection("* old file\rinst\r* done\r\nstop", GameVersion::Creatures3, kAll)),
                ElementsAre("Install: * old file\ninst\n* done\r\nstop"));

    // The explicit length keeps the zero character and what follows; without it the string would
    // end after "inst * ".
    const wxString cut("inst * \0\nstop", 13);
    const InjectPlan refused = PlanSectionInjection(cut, GameVersion::Creatures3, kAll);
    EXPECT_THAT(refused.steps, IsEmpty());
    EXPECT_TRUE(refused.error.Contains("(U+0000)"));
}

TEST(InjectPlan, NeverRunsAnEventScriptAtOnce)
{
    for (const char* header : {"scrp 2 3 4.9 1", "scrp va00 3 4 9", "scrp %10 3 4 9", "scrp 2 3 4 99999999999"}) {
        const wxString script = "inst\n" + wxString(header) + "\nkill targ\nendm\n";
        for (const InjectPlan& plan :
             {PlanSectionInjection(script, GameVersion::Creatures3, kAll), PlanWholeInjection(script)}) {
            EXPECT_THAT(plan.steps, IsEmpty()) << header;
            EXPECT_EQ(plan.error, "Not injected. \"scrp\" on line 2 needs four whole numbers after it.");
        }
    }
}

TEST(InjectPlan, AQuestionForAScriptReplacesNone)
{
    EXPECT_THAT(Commands(PlanSectionInjection("dde: scrp 2 3 4 9", GameVersion::Creatures2, kAll)),
                ElementsAre("Install: dde: scrp 2 3 4 9"));
    EXPECT_THAT(Commands(PlanWholeInjection("dde: scrp 2 3 4 9")), ElementsAre(": dde: scrp 2 3 4 9"));
}

TEST(InjectPlan, SendsAWholeFileToCreatures1)
{
    struct Case
    {
        const char* script;
        std::vector<std::string> commands;
    };
    // A file that fits one step gets an empty label, hence the leading colon. Install and event
    // code together need two labelled steps, events first. A remove section is left out beside
    // install code but sent when it stands alone, and an inst inside an event script stays in its
    // body.
    const Case cases[] = {
        {"inst * now\nsetv var0 1\nendm\n", {": inst,setv var0 1"}},
        {"* toy\nSCRP 2 3 4 9\n  inst\n  stop\nENDM", {": scrp 2 3 4 9 inst,stop,endm"}},
        {"scrp 2 3 4 9\nendm", {": scrp 2 3 4 9 endm"}},
        {"inst\nscrp 2 3 4 9\nstop\nendm", {"Event 2 3 4 9: scrp 2 3 4 9 stop,endm", "Install: inst"}},
        {"inst\nrscr\nscrx 2 3 4 9", {": inst"}},
        {"rscr\nscrx 2 3 4 9", {": scrx 2 3 4 9"}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Commands(PlanWholeInjection(test.script)), test.commands);
}

} // namespace
