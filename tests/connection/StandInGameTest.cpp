#include "caos/SampleScripts.h"
#include "support/StandInWorld.h"

#include <gtest/gtest.h>

namespace {

/// Something right for each parameter of a command.
std::string ArgumentsOf(const CAOSCommandInfo& command, GameVersion game)
{
    std::string text;
    for (const char letter : command.paramTypes) {
        switch (letter) {
        case 'a':
            text += " targ";
            break;
        case 'b':
            text += " [1]";
            break;
        case 's':
            text += IsNewerGame(game) ? " \"1\"" : " [1]";
            break;
        case 'v':
            text += game == GameVersion::Creatures1 ? " var1" : " va01";
            break;
        case 'c':
            text += " 1 eq 1";
            break;
        case '#':
        case 'I':
        case 'S':
            text += " toys";
            break;
        default:
            text += " 1";
        }
    }
    return text;
}

} // namespace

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
        {c3, "outv \"a\"", false, "Incompatible type: Expected a numeric value for 'outv', got '\"a\"'."},
        {c2, "targ hots dde: putv fmly dde: puts [ ] dde: putv gnus", true, "2| |15|"},
        {c2, "dde: gids root", true, "2|3|"},
        {c2, "doif paus eq 1 dbg: play else dbg: paws endi dde: putv paus", true, "1|"},
        {c2, "dde: scrp 3 1 2 1", true, "setv va01 3,endm|"},
        {c2, "scrx 9 9 9 9", false, "Script not found"},
        {c3,
         "new: simp 2 15 7 \"ball\" 1 0 0 attr 195 addv ov01 attr mvto 10 5 outv ov01 outs vtos posx outv totl 2 15 7",
         true, "195101"},
        {c3, "reps 3 addv va00 2 repe loop subv va00 1 untl va00 lt 5 outv va00 outv rand 4 4", true, "44"},
        {c3, "setv game \"day\" 7 gsub tell gsub tell stop subr tell outv game \"day\" retn outv 1", true, "77"},
        {c3, "doif 1 eq 2 outs \"a\" elif 2 eq 2 and 1 ne 1 or 3 gt 2 outs \"b\" else outs \"c\" endi", true, "b"},
        {c3, "outv va00 divv va00 0", false, "Division by zero"},
        {c3, "outs va00", false, "Incompatible type: String expected"},
        {c3, "loop ever", true, ""},
        {c2, "new: simp ball 1 0 0 0 setv cls2 2 15 9 dde: putv totl 2 15 9", true, "1|"},
        {GameVersion::Creatures1, "new: simp ball 1 0 0 0 setv clas 33882624 dde: putv totl 2 5 2", true, "1"},
    };
    for (const Case& c : cases) {
        StandInWorld world = StandInWorld::Sample(c.game);
        const StandInResult result = RunInStandInWorld(world, c.script);
        EXPECT_EQ(result.accepted, c.accepted) << c.script;
        EXPECT_EQ(result.text, c.text) << c.script;
    }
}

TEST(StandInWorld, TakesEveryCommandOfTheGame)
{
    for (const GameVersion game : kAllGames) {
        const CAOSSyntax table = InstalledSyntax(game);
        for (const std::string& name : table.AllNames()) {
            const CAOSCommandInfo* command = table.FindCommand(name);
            if (command->type != CAOSTokenType::Command)
                continue;
            StandInWorld world = StandInWorld::Sample(game);
            world.scripts[{1, 1, 1, 1}] = "stop";
            const std::string script =
                "targ " + std::string(IsNewerGame(game) ? "agnt 101 " : "hots ") + name + ArgumentsOf(*command, game);
            const StandInResult result = RunInStandInWorld(world, script);
            EXPECT_TRUE(result.accepted) << GameVersionDisplayName(game) << ": " << script << ": " << result.text;
        }
    }
}
