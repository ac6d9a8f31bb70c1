/*
 * Checks how names of families, genera and species are gathered and looked up. They come from name
 * files with lines of family|genus|species|name, where later lines replace earlier ones, and from
 * folders of catalogues, where the first entry wins unless a later one says OVERRIDE. Other tests
 * cover the search by name, the event names that depend on gameVersion, and files that can't be
 * read or are damaged.
 */
#include "caos/ClassifierNames.h"

#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

// Starts from an empty object, so the names found can come from this text alone.
ClassifierNames NamesFrom(std::string_view text)
{
    ClassifierNames names;
    names.ParseText(text);
    return names;
}

// Builds one catalogue entry: "1 1 2" and "a" give TAG "Agent Help 1 1 2" "a" and a line feed. The
// name is put in unescaped, so it must hold no quote or backslash.
std::string Species(const std::string& classifier, const std::string& name)
{
    return "TAG \"Agent Help " + classifier + "\" \"" + name + "\"\n";
}

} // namespace

TEST(ClassifierNames, ReadsNameFiles)
{
    // Which parts are filled decides the kind of name: 5||| names a family and 5|3|| a genus. 6||7
    // has no genus, so it still names family 6. Blanks around a number are dropped, B replaces A,
    // and the field behind B is ignored. The line without a family, those with letters for numbers
    // and the one whose number doesn't fit an int must add no family or genus.
    const ClassifierNames names = NamesFrom("# comment|1|1|no\r\n5|||Toys\r\n5|3||Balls\n6||7|Family\n 7 |||Blanks\n"
                                            "2|21|1|A\n2|21|1|B|more\n1|2|3||empty\n-1|0|0|Negative\n"
                                            "|1|2|x\n1|2|4|\n1|2|5\nx|2|3|x\n1|y|3|x\n1|2|z|x\n99999999999|||x");
    EXPECT_THAT(names.familyNames, ElementsAre(Pair(5, "Toys"), Pair(6, "Family"), Pair(7, "Blanks")));
    EXPECT_THAT(names.genusNames, ElementsAre(Pair(Pair(5, 3), "Balls")));
    EXPECT_EQ(names.speciesNames.size(), 3u);
    EXPECT_EQ(names.GetSpeciesName(2, 21, 1), "B");
    EXPECT_EQ(names.GetSpeciesName(-1, 0, 0), "Negative");
    EXPECT_EQ(names.GetSpeciesName(5, 3, 1), "") << "a species has no name of its own genus";
    // An unknown key gives an empty string.
    EXPECT_EQ(names.GetGenusName(5, 4), "");
}

TEST(ClassifierNames, LaterFilesReplaceNamesAndResetForgetsThem)
{
    const TemporaryFolder folder;
    ClassifierNames names;
    names.ParseFile(folder.Write("shipped", "1|||One\n2|||Two"));
    // The literal is split after the byte order mark because a hex escape takes in all hex digits
    // that follow, and the 1 would become part of it. The mark must not spoil the first number:
    // family 1 is replaced, and family 2 stays from the first file.
    names.ParseFile(folder.Write("own", "\xEF\xBB\xBF"
                                        "1|||Pok\xC3\xA9"));
    // A missing file changes nothing, so the names loaded before it are still there.
    names.ParseFile(folder.Path() / "missing");
    EXPECT_THAT(names.familyNames, ElementsAre(Pair(1, "Pok\xC3\xA9"), Pair(2, "Two")));

    // Reset also sets the game: "Push Left" is the name of event 10 in Creatures 2 alone among the
    // games tested below.
    names.Reset(GameVersion::Creatures2);
    EXPECT_THAT(names.familyNames, IsEmpty());
    EXPECT_EQ(names.GetEventName(10), "Push Left");
}

TEST(ClassifierNames, FindsNamesInAnyCaseFamiliesFirst)
{
    // The species stands first in the text but must be found last, since families come before
    // genera and genera before species.
    const ClassifierNames names = NamesFrom("2|1|1|toy box\n2|21||Big TOYS\n9|||Robot Toy\n3|||Lift");
    std::vector<std::string> found;
    for (const ClassifierNameMatch& match : names.FindByName("tOy")) {
        found.push_back(std::to_string(match.family) + " " + std::to_string(match.genus) + " " +
                        std::to_string(match.species) + " " + match.name);
    }
    // A part that the name doesn't cover is -1. The match may lie anywhere in the name, as in "Big
    // TOYS".
    EXPECT_THAT(found, ElementsAre("9 -1 -1 Robot Toy", "2 21 -1 Big TOYS", "2 1 1 toy box"));
    // Each name contains the empty string, so without a rule of its own this search would return
    // them all.
    EXPECT_THAT(names.FindByName(""), IsEmpty());
}

TEST(ClassifierNames, KnowsTheEventsOfEachGame)
{
    struct Case
    {
        int event;
        const char* creatures1;
        const char* creatures2;
        const char* newer;
    };
    // An empty name means that the game has no name for the event. The same number can differ
    // between games: 10 is nothing in Creatures 1, "Push Left" in Creatures 2 and "Constructor"
    // later.
    const Case cases[] = {
        {-1, "", "", ""},
        {0, "Deactivate", "Deactivate", "Deactivate"},
        {10, "", "Push Left", "Constructor"},
        {11, "", "Push Right", ""},
        {72, "Die", "Die", "Die"},
        {255, "", "Exception", "Agent Exception"},
    };
    ClassifierNames names;
    for (const Case& c : cases) {
        // GetEventName looks at gameVersion on each call, so one object can serve for all games.
        names.gameVersion = GameVersion::Creatures1;
        EXPECT_EQ(names.GetEventName(c.event), c.creatures1) << c.event;
        names.gameVersion = GameVersion::Creatures2;
        EXPECT_EQ(names.GetEventName(c.event), c.creatures2) << c.event;
        names.gameVersion = GameVersion::SeaMonkeys;
        EXPECT_EQ(names.GetEventName(c.event), c.newer) << c.event;
    }
}

TEST(ClassifierNames, ReadsEachCatalogueInOneLanguage)
{
    const TemporaryFolder folder;
    // Each file gives its own file name as the species name, so the checks below show which file
    // of a group was read.
    for (const char* name : {"Help-de.catalogue", "Help-en.catalogue", "Help.catalogue"})
        folder.Write(name, Species("1 1 1", name));
    for (const char* name : {"Norn-en-GB.catalogue", "Norn.catalogue"})
        folder.Write(name, Species("1 1 2", name));
    // The extension is matched in any case, but this file forms a group of its own beside
    // Norn.catalogue. It needs a file system that tells the two names apart.
    folder.Write("Norn.CATALOGUE", Species("1 1 3", "other extension"));
    for (const char* name : {"Toy-EN-US.catalogue", "Toy-fr.catalogue"})
        folder.Write(name, Species("1 1 4", name));
    // To the standard library this is a file name without an extension, so it doesn't count as a
    // catalogue.
    folder.Write(".catalogue", Species("1 1 5", "no name"));
    folder.Write("notes.txt", Species("1 1 5", "no catalogue"));

    ClassifierNames names;
    names.LoadFromCatalogueDirectories({folder.Path()});
    // Plain English comes before the file without a language, that one before en-GB, and en-US
    // before French. Case doesn't matter in the language.
    EXPECT_EQ(names.GetSpeciesName(1, 1, 1), "Help-en.catalogue");
    EXPECT_EQ(names.GetSpeciesName(1, 1, 2), "Norn.catalogue");
    EXPECT_EQ(names.GetSpeciesName(1, 1, 3), "other extension");
    EXPECT_EQ(names.GetSpeciesName(1, 1, 4), "Toy-EN-US.catalogue");
    // Four and no more: neither file for 1 1 5 was read.
    EXPECT_EQ(names.speciesNames.size(), 4u);
}

TEST(ClassifierNames, TheFirstCatalogueWinsUnlessALaterOneOverrides)
{
    const TemporaryFolder folder;
    // b is written first, yet a must win, so files are taken in order of their names and not in
    // the order of their creation.
    folder.Write("first/b.catalogue", Species("1 1 1", "b") + "ARRAY \"Agent Categories\" 2 \"self\" \"hand\"");
    folder.Write("first/a.catalogue", Species("1 1 1", "a") + Species("1 1 2", "a"));
    // The plain tag for 1 1 1 comes too late, while OVERRIDE replaces 1 1 2. The array replaces
    // entry 0 alone, so "hand" at 1 stays.
    folder.Write("second/a.catalogue", Species("1 1 1", "later") + "TAG OVERRIDE \"Agent Help 1 1 2\" \"new\"" +
                                           " ARRAY OVERRIDE \"Agent Categories\" 1 \"me\"");
    ClassifierNames names;
    // Loading adds to the names already there.
    names.speciesNames[{9, 9, 9}] = "kept";
    ClassifierNames::CategoryNames categories;
    // The first folder doesn't exist and must not stop the others from being read.
    names.LoadFromCatalogueDirectories({folder.Path() / "none", folder.Path() / "first", folder.Path() / "second"},
                                       &categories);
    EXPECT_EQ(names.GetSpeciesName(1, 1, 1), "a");
    EXPECT_EQ(names.GetSpeciesName(1, 1, 2), "new");
    EXPECT_EQ(names.GetSpeciesName(9, 9, 9), "kept");
    EXPECT_THAT(categories, UnorderedElementsAre(Pair(0, "me"), Pair(1, "hand")));
}

TEST(ClassifierNames, PassesOverWhatIsNoReadableFile)
{
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder.Path() / "folder.catalogue");
    // The target is relative to the link's folder, where no such file exists. The next link points
    // to itself, so following it ends in an error.
    std::filesystem::create_symlink("nowhere", folder.Path() / "broken.catalogue");
    std::filesystem::create_symlink("loop.catalogue", folder.Path() / "loop.catalogue");
    // Opening a pipe that nobody writes to would block, and the test would hang instead of
    // failing.
    ASSERT_EQ(mkfifo((folder.Path() / "pipe.catalogue").c_str(), 0600), 0);
    folder.Write("good.catalogue", Species("1 2 3", "Ball"));

    ClassifierNames names;
    names.LoadFromCatalogueDirectories({folder.Path()});
    EXPECT_EQ(names.GetSpeciesName(1, 2, 3), "Ball");
}

TEST(ClassifierNames, SurvivesDamagedNameFiles)
{
    ReadMutations({"# c\n1|||Scenery\n2|13|1|Top\r\n4|1||Norn"}, [](std::string_view text) {
        const ClassifierNames names = NamesFrom(text);
        // The shortest line that gives a name, such as 1|||N, takes five bytes: a digit, three
        // bars and one character.
        EXPECT_LE(names.familyNames.size() + names.genusNames.size() + names.speciesNames.size(), text.size() / 5);
    });
}
