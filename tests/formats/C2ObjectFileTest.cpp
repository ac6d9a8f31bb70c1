/*
 * Checks the reader of C2 object files with files built from bytes in memory. One helper expects a
 * read to succeed and hands back the object, the other expects it to fail and hands back the
 * message. The tests go from whole objects to files with one wrong count or length, and end with
 * mutated files, where only the agreement of result and message matters.
 */
#include "formats/C2ObjectFile.h"

#include "SampleObjects.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

namespace {

C2ObjectFile Read(const std::string& file)
{
    C2ObjectFile object;
    wxString error;
    // A failed expectation doesn't stop the test, so the caller then compares whatever the reader
    // had filled in so far.
    EXPECT_TRUE(ReadC2ObjectFile(FileUtil::AsBytes(file), object, error)) << error;
    return object;
}

wxString ReadError(const std::string& file)
{
    C2ObjectFile object;
    wxString error;
    EXPECT_FALSE(ReadC2ObjectFile(FileUtil::AsBytes(file), object, error));
    return error;
}

} // namespace

TEST(C2ObjectFile, ReadsASimpleObject)
{
    const C2ObjectFile object = Read(SimpleObject(kEntity));
    EXPECT_EQ(object.className, "SimpleObject");
    EXPECT_EQ(object.family, 2);
    EXPECT_EQ(object.genus, 4);
    EXPECT_EQ(object.species, 5);
    EXPECT_EQ(object.attr, 3u);
    EXPECT_EQ(object.galleryName, "toys");
    EXPECT_EQ(object.galleryFrameCount, 2);
    EXPECT_EQ(object.tick, 50u);
    EXPECT_EQ(object.objectVariables[7], -12);
    EXPECT_EQ(object.size, 127);
    EXPECT_EQ(object.rnge, 500);
    EXPECT_EQ(object.grav, -1);
    EXPECT_EQ(object.accg, 10);
    EXPECT_EQ(object.rest, 40);
    EXPECT_EQ(object.aero, 20);
    EXPECT_EQ(object.thrt, 9);

    // This has to stop the test when it fails, as the lines below index into the scripts.
    ASSERT_EQ(object.scripts.size(), 2u);
    EXPECT_EQ(object.scripts[0].family, 2);
    EXPECT_EQ(object.scripts[0].genus, 4);
    EXPECT_EQ(object.scripts[0].species, 5);
    EXPECT_EQ(object.scripts[0].event, 1);
    EXPECT_EQ(object.scripts[0].text, "stim 1,ab");
    EXPECT_EQ(object.scripts[1].text, "");

    EXPECT_TRUE(object.hasEntity);
    EXPECT_EQ(object.entity.currentImage, 6u);
    EXPECT_EQ(object.entity.baseImage, 4u);
    EXPECT_EQ(object.entity.plane, 1000u);
    EXPECT_EQ(object.entity.x, 11);
    EXPECT_EQ(object.entity.y, 22);
    EXPECT_EQ(object.entity.animation, "0 1 2R");
    EXPECT_EQ(object.clickBehaviour, (std::array<std::uint8_t, 3>{0, 1, 2}));
    EXPECT_EQ(object.touchBehaviour, 3);

    // An object without an entity is still a good file; only the flag tells the difference.
    EXPECT_FALSE(Read(SimpleObject(kNothing)).hasEntity);
}

TEST(C2ObjectFile, ReadsCompoundObjects)
{
    // Each part is an entity followed by its two relative coordinates. The second has no entity,
    // but its coordinates are there and must be read, or all that follows would be shifted.
    const std::string parts = U32(2) + kEntity + U32(0) + U32(0) + kNothing + U32(30) + U32(40);
    const C2ObjectFile object = Read(CompoundObject("Lift", parts) + std::string(36, '-'));
    ASSERT_EQ(object.parts.size(), 2u);
    EXPECT_TRUE(object.parts[0].present);
    EXPECT_EQ(object.parts[0].x, 11);
    EXPECT_FALSE(object.parts[1].present);
    EXPECT_EQ(object.parts[1].relY, 40);
    // The expected values fit numbers that count up from 0 through both tables: 5 * 4 + 3 = 23 is
    // the last hotspot value, the knobs go on at 24, and 24 + 2 * 3 + 2 = 32 is the last of them.
    EXPECT_EQ(object.hotspots[5][3], 23);
    EXPECT_EQ(object.knobs[2][2], 32);
    EXPECT_EQ(Read(CompoundObject("CompoundObject", U32(0))).knobs[0][0], 24);
}

TEST(C2ObjectFile, DamagedFilesSayWhatIsWrongAndWhere)
{
    // Both strings stop right before a count, so each case can add a bad one and work out its
    // offset from the size.
    const std::string base = NewClass("Scenery") + Base("");
    const std::string compound = NewClass("Vehicle") + Base(U32(0));
    const struct
    {
        std::string file;
        // The offset is the place after the count or length that was refused, not its start. In
        // the second case three 16-bit values are read, which gives 6, and the length 9 is more
        // than the 5 bytes left. In the fourth, 4 bytes of count, 6 of filler and 1 of length give
        // 11. A part count of 0xFFFFFFFF is read as -1, while 0x7FFFFFFF is positive and fails for
        // its size.
        std::size_t offset;
        const char* error;
    } cases[] = {
        {"", 0, "Unexpected end of file"},
        {U16(0xFFFF) + U16(1) + U16(9) + "short", 6, "Class name exceeds file size"},
        {base + U32(1000) + std::string(100, '-'), base.size() + 4, "Record count exceeds file size"},
        {base + U32(1) + "------" + U8(9) + "short", base.size() + 11, "String length exceeds file size"},
        {compound + U32(0xFFFFFFFF), compound.size() + 4, "Negative part count"},
        {compound + U32(0x7FFFFFFF), compound.size() + 4, "Record count exceeds file size"},
        {base + U32(0) + U16(0x8001) + Entity(kNothing, "short"), base.size() + 4 + 2 + 2 + 14 + 1 + 1,
         "Animation data exceeds file size"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ReadError(c.file), wxString::Format("Parse error at offset 0x%zX: %s", c.offset, c.error));
    // This message has no offset, so it can't be a row of the table.
    EXPECT_EQ(ReadError(U16(0)), "File contains a NULL object");
}

TEST(C2ObjectFile, AnyBytesAreReadWithoutHarm)
{
    // One part is enough to lead the mutations through the reading of parts too.
    const std::string parts = U32(1) + kEntity + U32(0) + U32(0);
    ReadMutations({SimpleObject(kEntity), CompoundObject("CompoundObject", parts)}, [](std::string_view file) {
        C2ObjectFile object;
        wxString error;
        const bool isRead = ReadC2ObjectFile(FileUtil::AsBytes(file), object, error);
        // A mutated file may still be readable, so neither result is demanded, only that a message
        // is there exactly when the read fails.
        EXPECT_EQ(isRead, error.empty());
    });
}
