#include "connection/GamePhrases.h"

#include "caos/CAOSSyntax.h"

#include <gtest/gtest.h>

TEST(GamePhrases, PrintsInTheWordsOfEachGame)
{
    EXPECT_EQ(GamePhrases(GameVersion::Creatures3).PrintValues({"fmly", "gnus"}, "\n"),
              "outv fmly\nouts \" \"\noutv gnus");
    EXPECT_EQ(GamePhrases(GameVersion::Creatures1).PrintValues({"fmly", "gnus"}),
              "dde: putv fmly dde: puts [ ] dde: putv gnus");
}

TEST(GamePhrases, NamesThePointersAgentAsTheEngineKnowsIt)
{
    CAOSSyntax syntax;
    EXPECT_EQ(GamePhrases::PointerAgent(true, syntax), "hots");
    CAOSCommandInfo hotr;
    hotr.name = "hotr";
    hotr.type = CAOSTokenType::ObjRef;
    syntax.AddEntry(hotr);
    EXPECT_EQ(GamePhrases::PointerAgent(true, syntax), "hotr");
    EXPECT_EQ(GamePhrases::PointerAgent(false, syntax), "hots");
}
