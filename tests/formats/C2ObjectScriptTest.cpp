/*
 * Checks the script that is written to make a C2 object again. Each test starts from an object
 * with plain values, changes a few and compares the text, either as a whole or by its end. The
 * order in the text matters: install scripts come first, then the command that creates the object,
 * then its settings, and its position near the end.
 */
#include "formats/C2ObjectScript.h"

#include <gmock/gmock.h>

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

namespace {

/// An object that the game has just made, without anything to set.
C2ObjectFile NewObject(const char* className, int family)
{
    // The numbers set here are those for which no command is written. A test that changes one of
    // them expects a line for it, as with accg 11 below.
    C2ObjectFile object;
    object.className = className;
    object.family = family;
    object.galleryName = "toys";
    object.galleryFrameCount = 4;
    object.size = 127;
    object.rnge = 500;
    object.grav = -1;
    object.accg = 10;
    object.rest = 40;
    object.aero = 20;
    return object;
}

} // namespace

TEST(C2ObjectScript, MakesASimpleObjectAgain)
{
    C2ObjectFile object = NewObject("SimpleObject", 2);
    object.species = 5;
    object.attr = 3;
    object.hasEntity = true;
    // The pose is counted from the base image: current image 5 less base image 2 gives "pose 3".
    object.entity = {5, 2, 1000, 11, -22, false, ""};
    // Commas between commands become line breaks, but the one in brackets is text and stays. The
    // endm that is already there must not be doubled.
    object.scripts = {{2, 0, 5, 9, "setv ov10 4,dde: puts [a,b],endm"}};
    // The three click values are written as one number, here the 2 in "bhvr 2 7"; the 7 is the
    // touch value.
    object.clickBehaviour = {0, 0, 255};
    object.touchBehaviour = 7;
    // Variable numbers are padded to two digits, as in ov07, and variables that are left alone get
    // no line.
    object.objectVariables[7] = 12;
    object.objectVariables[42] = -1;
    object.accg = 11;
    // This gives "setv grav 1" as the last line, after the move and apart from the other settings.
    object.grav = 0;
    EXPECT_EQ(MakeObjectScript(object), "* ===================================================\n"
                                        "* Object type: SimpleObject\n"
                                        "* Classifier: Simple 2 0 5\n"
                                        "* Gallery: toys (4 images)\n"
                                        "* Attributes: 3 (Carryable | Mouseable)\n"
                                        "* Position: (11, -22)\n"
                                        "* ===================================================\n\n"
                                        "* --- Install Scripts ---\n"
                                        "scrp 2 0 5 9\nsetv ov10 4\ndde: puts [a,b]\nendm\n\n"
                                        "* --- Create Object ---\n"
                                        "new: simp toys 4 2 1000 0\n\n"
                                        "setv cls2 2 0 5\nsetv attr 3\nbhvr 2 7\nsetv accg 11\n"
                                        "\n* --- Object Variables ---\nsetv ov07 12\nsetv ov42 -1\n"
                                        "pose 3\n"
                                        "\nmvto 11 -22\nsetv grav 1\n");
}

TEST(C2ObjectScript, MakesACompoundObjectAgain)
{
    C2ObjectFile object = NewObject("Vehicle", 3);
    C2ObjectPart body;
    body.present = true;
    body.baseImage = 1;
    body.x = 5;
    body.y = 6;
    C2ObjectPart wheel = body;
    wheel.relX = -3;
    wheel.relY = 8;
    wheel.plane = 9;
    // The first part goes into the new: vhcl line and its position into mvto. The empty second
    // part is skipped, but the wheel keeps its index 2 and is placed by its relative coordinates,
    // not by x and y.
    object.parts = {body, {}, wheel};
    object.hotspots[1] = {0, 0, 0, 5};
    // Four times -1 means no hotspot, so no line is written for it. A knob is left out likewise
    // when its first value is -1.
    object.hotspots[2] = {-1, -1, -1, -1};
    object.knobs = {{{-1, 0, 0}, {1, 2, 3}, {-1, 0, 0}}};
    EXPECT_THAT(MakeObjectScript(object), EndsWith("new: vhcl toys 4 1\n\n"
                                                   "\n* --- Additional Parts ---\nnew: part 2 -3 8 1 9\n"
                                                   "\n* --- Hotspots ---\nspot 1 0 0 0 5\n"
                                                   "\n* --- Knobs ---\nknob 1 1 2 3\n"
                                                   "\nmvto 5 6\n"));
    // With a single part the hotspots are left out, although they are still set in the object.
    object.parts.resize(1);
    EXPECT_THAT(MakeObjectScript(object), Not(HasSubstr("Hotspots")));
}

TEST(C2ObjectScript, ANameCantAddCommands)
{
    // Line breaks in names must become spaces. Otherwise "kill targ" would stand on a line of its
    // own, outside the remark, and run as a command. The unknown class also gives no new: line.
    C2ObjectFile object = NewObject("Thing\nkill targ", 0);
    object.galleryName = "toys\rkill targ";
    EXPECT_THAT(MakeObjectScript(object),
                testing::AllOf(HasSubstr("* Object type: Thing kill targ\n"), HasSubstr("* Gallery: toys kill targ "),
                               HasSubstr("(None)"), Not(HasSubstr("new:"))));
}
