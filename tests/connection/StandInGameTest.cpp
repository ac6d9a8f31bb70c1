#include "support/StandInWorld.h"

#include <gtest/gtest.h>

TEST(StandInWorld, AnswersAsTheGamesDo)
{
    struct Case
    {
        GameVersion game;
        const char* script;
        bool accepted;
        const char* text;
    };
    const GameVersion c3 = GameVersion::Creatures3, c2 = GameVersion::Creatures2;
    const Case cases[] = {
        {c3, "outs \"test\"", true, "test"},
        {c3, "gids fmly 2\nouts \"\\n\"\ngids gnus 2 15", true, "15 21 \n1000 "},
        {c3, "gids dump", true, "GIDS1\n2 15 1000 9\n2 15 1000 10\n2 21 5 1\n3 1 2 1\n"},
        {c3, "sets va00 sorc 3 1 2 1\noutv strl va00\nouts \" \"\nouts va00", true, "12 setv va01 3\n"},
        {c3, "inst enum 2 15 0 outv unid outs \" \" next", true, "101 102 "},
        {c3, "doif tack eq null outv -1 else targ tack outv unid endi", true, "-1"},
        {c3, "doif paws = 1 dbg: play else dbg: paws endi outv paws", true, "1"},
        {c3, "inst\ntarg agnt 102 outs \"X: \" outv posx outs \"~!WD!~\" doif hots <> null targ hots outv posy endi",
         true, "X: 320~!WD!~40"},
        {c3, "targ agnt 101 doif targ = null outv 0 else outv 1 outs \" \" outv codf outs \" \" outv codp endi", true,
         "1 2 0"},
        {c3,
         "doif agnt 101 <> null seta va00 null seta va01 null setv va99 0 enum 2 15 1000 doif va01 eq null seta va01 "
         "targ endi doif va99 eq 1 doif va00 eq null seta va00 targ endi endi doif unid = 101 setv va99 1 endi next "
         "doif va00 eq null seta va00 va01 endi targ va00 else rtar 2 15 1000 endi outv unid",
         true, "102"},
        {c2, "enum 2 15 1000,doif unid eq 101,kill targ,endi,next\ndde: putv totl 2 15 1000", true, "1|"},
        {c2, "targ agnt 7 dde: putv posx", false, "Invalid TARG: the command needs a target"},
        {c3, "outv posx", false, "Invalid TARG: the command needs a target"},
        {c3, "mytestcommand 1", false, "Invalid command mytestcommand"},
        {c3, "outv \"a\"", false, "Incompatible type: Decimal expected"},
        {c2, "targ hots dde: putv fmly dde: puts [ ] dde: putv gnus", true, "2| |15|"},
        {c2, "dde: gids root", true, "2|3|"},
        {c2, "dde: scrp 3 1 2 1", true, "setv va01 3\n|"},
        {c2, "scrx 9 9 9 9", false, "Script not found"},
    };
    for (const Case& c : cases) {
        StandInWorld world = StandInWorld::Sample(c.game);
        const StandInResult result = RunInStandInWorld(world, c.script);
        EXPECT_EQ(result.accepted, c.accepted) << c.script;
        EXPECT_EQ(result.text, c.text) << c.script;
    }
}
