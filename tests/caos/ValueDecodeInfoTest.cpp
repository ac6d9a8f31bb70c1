/*
 * Checks how ValueDecodeInfo explains a number in a script. A mapping table ties a command and the
 * index of its argument, for certain games, to a name list, a bitfield or an enum, and TryDecode
 * builds the text from that table. Load fills the name lists from files; questions about which
 * tables a game or command has work without it. The last test covers the links that are built from
 * the same tables.
 */
#include "caos/ValueDecodeInfo.h"

#include "caos/ReferenceTables.h"
#include "support/Mutations.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <set>
#include <sstream>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::StartsWith;
using testing::UnorderedElementsAre;

namespace {

using BitfieldID = ValueDecodeInfo::BitfieldID;
using EnumID = ValueDecodeInfo::EnumID;
using NameListID = ValueDecodeInfo::NameListID;
using TableRef = ValueDecodeInfo::TableRef;

constexpr GameVersion kCreatures1 = GameVersion::Creatures1;
constexpr GameVersion kCreatures2 = GameVersion::Creatures2;
constexpr GameVersion kCreatures3 = GameVersion::Creatures3;

/// With the names that come with the program.
ValueDecodeInfo LoadedFor(GameVersion game)
{
    ValueDecodeInfo info;
    // Load asks for a path by file name, so the caller decides where the files lie.
    info.Load(game, [&](const std::string& name) {
        return std::filesystem::path(VELK_SOURCE_DIR "/data") / GameFolderName(game) / name;
    });
    return info;
}

// Turns the ids into plain numbers and keeps their order, for comparison with ElementsAre.
template<typename ID>
std::vector<int> Ids(const std::vector<std::pair<ID, std::string>>& tables)
{
    std::vector<int> ids;
    for (const auto& [id, name] : tables)
        ids.push_back(static_cast<int>(id));
    return ids;
}

} // namespace

TEST(ValueDecodeInfo, EachArgumentHasOneTableInAGame)
{
    // Changes with any row added or removed, which makes such a change deliberate.
    EXPECT_EQ(ValueDecodeInfo::GetMappingTable().size(), 112u);
    for (GameVersion game : kAllGames) {
        const ValueDecodeInfo info = LoadedFor(game);
        std::set<std::pair<std::string_view, int>> arguments;
        for (const ValueDecodeInfo::MappingEntry& row : ValueDecodeInfo::GetMappingTable()) {
            // The games of a row are a mask, so the same argument may have different tables in
            // different games.
            if ((row.games & ValueDecodeInfo::GameMask(game)) == 0)
                continue;
            // second is false if the game already has a row for this argument; a lookup could then
            // not tell which of the two is meant.
            EXPECT_TRUE(arguments.emplace(row.command, row.argIndex).second) << row.command << " " << row.argIndex;
            // The text has to begin with the row's own name, which shows that the lookup found
            // this row and that its table exists in the game.
            EXPECT_THAT(info.TryDecode(row.command, row.argIndex, 1, game), StartsWith(row.displayName));
        }
    }
}

TEST(ValueDecodeInfo, DecodesValues)
{
    struct Case
    {
        GameVersion game;
        const char* command;
        int argIndex;
        int value;
        const char* text;
    };
    // "(unknown)" means that the argument has a table but the value has no name in it; an empty
    // text means there is no table, as for an unknown game, a wrong index, or a command in
    // capitals or with two spaces. Bits are listed one by one: 198 is 2 + 4 + 64 + 128. What no
    // name covers goes into one last line: 80 leaves 16 after "Can Eat" takes 64, and -1 leaves -4
    // after 1 and 2.
    const Case cases[] = {
        {kCreatures1, "chem", 0, 3, "Chemical 3 = Hunger"},
        {kCreatures1, "chem", 0, -3, "Chemical -3 = (unknown)"},
        {kCreatures1, "bhvr", 0, 3, "BHVR Click 3 = Toggle\nFirst click activates, second deactivates"},
        {kCreatures3, "bhvr", 0, 3, "BHVR Permissions = 3\n\n 1  Can Activate 1\n 2  Can Activate 2\n"},
        {kCreatures2, "bhvr", 1, 80, "BHVR Permissions = 80\n\n64  Can Eat\n16  (unknown bits)\n"},
        {kCreatures1, "attr", 0, 64, "ATTR = 64\n\n 64  Wallbound\n"},
        {kCreatures2, "attr", 0, 64, "ATTR = 64\n\n 64  Has Boundaries\n"},
        {kCreatures3, "attr", 0, 198,
         "ATTR = 198\n\n   2  Mouseable\n   4  Activateable\n  64  Suffer Collisions\n 128  Suffer Physics\n"},
        {kCreatures3, "attr", 0, 65538, "ATTR = 65538\n\n   2  Mouseable\n65536  (unknown bits)\n"},
        {kCreatures3, "wolf", 1, 0, "WOLF = 0\n\n(none)\n"},
        {kCreatures3, "wolf", 0, 16, "WOLF = 16\n\n(none)\n16  (unknown bits)\n"},
        {kCreatures3, "mute", 0, -1, "MUTE = -1\n\n1  Sound\n2  Music\n-4  (unknown bits)\n"},
        {kCreatures2, "sean", 0, 2, "Season 2 = Autumn"},
        {kCreatures2, "sean", 0, 7, "Season 7 = (unknown)"},
        {kCreatures2, "rtyp", 0, -1, "Room Type -1 = Invalid"},
        {kCreatures3, "rtyp", 0, -1, ""},
        {kCreatures2, "kmsg", 1, 0, "Button Flag 0 = (unknown)"},
        {kCreatures1, "cage", 0, 2, "Life Stage 2 = Youth"},
        {kCreatures2, "cage", 0, 2, "Life Stage 2 = Adolescent"},
        {kCreatures2, "volm", 0, 0, "Volume Channel 0 = Music"},
        {kCreatures3, "volm", 0, 0, "Volume Channel 0 = Sound effects"},
        {kCreatures1, "knob", 0, 0, "Activation Function 0 = Activate 1"},
        {kCreatures2, "knob", 0, 0, "Activation Function 0 = Creature Activate 1"},
        {kCreatures3, "cato", 0, 39, "Agent Category 39 = something"},
        {kCreatures1, "cato", 0, 0, ""},
        {kCreatures1, "ATTR", 0, 1, ""},
        {kCreatures3, "stim  shou", 0, 1, ""},
        {kCreatures3, "attr", 1, 1, ""},
        {GameVersion::Unknown, "attr", 0, 1, ""},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(LoadedFor(c.game).TryDecode(c.command, c.argIndex, c.value, c.game), c.text)
            << c.command << " " << c.argIndex << " " << c.value;
    }
}

TEST(ValueDecodeInfo, ListsTheTablesOfACommand)
{
    // No names are loaded: the mapping alone answers these questions.
    const ValueDecodeInfo info;
    const auto names = [](NameListID id) { return TableRef{TableKind::NameList, static_cast<int>(id)}; };
    const auto bits = [](BitfieldID id) { return TableRef{TableKind::Bitfield, static_cast<int>(id)}; };
    const TableRef active{TableKind::Enum, static_cast<int>(EnumID::ActiveState)};

    // ElementsAre also checks the order of the tables.
    EXPECT_THAT(info.GetTablesForKeyword("stim writ", kCreatures2),
                ElementsAre(bits(BitfieldID::StimulusFeatures), names(NameListID::Chemical)));
    EXPECT_THAT(info.GetTablesForKeyword("adin", kCreatures3),
                ElementsAre(names(NameListID::Verb), names(NameListID::Noun), names(NameListID::Drive)));
    EXPECT_THAT(info.GetTablesForKeyword("attr", GameVersion::Unknown), IsEmpty());

    EXPECT_EQ(info.GetTableDisplayName(active, kCreatures1), "Active State");
    // This game has no such table, so the name is empty.
    EXPECT_EQ(info.GetTableDisplayName(active, kCreatures3), "");
    std::vector<std::string> commands;
    for (const ValueDecodeInfo::UsageEntry& usage : info.GetTableUsages(active, kCreatures2))
        commands.push_back(usage.command + " " + std::to_string(usage.argIndex));
    EXPECT_THAT(commands, ElementsAre("actv 0", "aim: 0"));
}

TEST(ValueDecodeInfo, ListsTheTablesOfAGame)
{
    const ValueDecodeInfo info;
    // The numbers are the values of the id enums, so renumbering an enum breaks these lines. The
    // order is part of the result and needn't be ascending, as 0, 2, 1, 4, 3 shows.
    EXPECT_THAT(Ids(info.GetNameListsForGame(kCreatures1)), ElementsAre(0, 2, 1, 4, 3));
    EXPECT_THAT(Ids(info.GetBitfieldsForGame(kCreatures1)), ElementsAre(0, 1, 10, 8, 9));
    EXPECT_THAT(Ids(info.GetEnumsForGame(kCreatures1)), ElementsAre(0, 1, 4, 6, 7, 10, 13, 20));
    EXPECT_THAT(Ids(info.GetEnumsForGame(kCreatures2)), ElementsAre(0, 1, 2, 3, 4, 6, 7, 10, 13, 17, 19, 20));
    // The first five are those of the first game, in the same order; five more follow.
    EXPECT_THAT(Ids(info.GetNameListsForGame(kCreatures3)), ElementsAre(0, 2, 1, 4, 3, 5, 7, 6, 8, 9));
    EXPECT_THAT(Ids(info.GetBitfieldsForGame(kCreatures3)), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
    EXPECT_THAT(Ids(info.GetEnumsForGame(kCreatures3)),
                ElementsAre(1, 2, 3, 4, 5, 7, 8, 9, 10, 11, 12, 14, 15, 16, 18));
    EXPECT_THAT(info.GetEnumsForGame(GameVersion::Unknown), IsEmpty());
}

TEST(ValueDecodeInfo, UnknownTablesAreEmpty)
{
    const ValueDecodeInfo info = LoadedFor(kCreatures3);
    // One id below and one above the valid range. An unknown name list is a null pointer, while a
    // known one without names is an empty list, so callers have to tell the two apart.
    for (int id : {-1, 99}) {
        EXPECT_EQ(info.GetNameList(static_cast<NameListID>(id)), nullptr);
        EXPECT_TRUE(info.GetBitfieldDefs(static_cast<BitfieldID>(id)).empty());
        EXPECT_TRUE(info.GetEnumDefs(static_cast<EnumID>(id), kCreatures3).empty());
    }
}

TEST(ValueDecodeInfo, ReadsNameFiles)
{
    const TemporaryFolder folder;
    // The number may have spaces around it, but the name keeps its own, and further bars too. Of
    // the two lines for 4 the later wins. Lines without a name, a bar or a proper number are
    // skipped, as is 99999999999, which doesn't fit a 32-bit int. The last line counts without a
    // line end.
    const auto path = folder.Write("names.txt", "\xEF\xBB\xBF"
                                                "1|First\r\n#2|x\n 7 | a|b \n-3|Minus\n4|old\n4|new\n"
                                                "5|\nno bar\nx|x\n99999999999|x\n6|Pok\xC3\xA9");
    EXPECT_THAT(ValueDecodeInfo::LoadNameFile(path),
                UnorderedElementsAre(Pair(1, "First"), Pair(7, " a|b "), Pair(-3, "Minus"), Pair(4, "new"),
                                     Pair(6, "Pok\xC3\xA9")));
}

TEST(ValueDecodeInfo, LoadingReplacesTheNamesOfTheLastGame)
{
    ValueDecodeInfo info = LoadedFor(kCreatures3);
    // This game uses all ten lists, ids 0 to 9, so a name file that is missing or empty shows up
    // here.
    for (int id = 0; id < 10; ++id)
        EXPECT_FALSE(info.GetNameList(static_cast<NameListID>(id))->empty()) << id;

    // None of these files exists. The old names must still go, or values would be explained with
    // those of another game. The lists stay valid pointers, which the loop below relies on.
    info.Load(kCreatures1, [](const std::string&) { return "/no/such/file"; });
    EXPECT_EQ(info.game, kCreatures1);
    for (int id = 0; id < 10; ++id)
        EXPECT_TRUE(info.GetNameList(static_cast<NameListID>(id))->empty()) << id;
}

TEST(ValueDecodeInfo, SurvivesDamagedNameFiles)
{
    // An entry takes at least three bytes, a digit, a bar and a letter, so a text can't give more
    // entries than a third of its size.
    ReadMutations({"# c\n0|None\n1|Pain\r\n-2|x|y\n"},
                  [](std::string_view text) { EXPECT_LE(ValueDecodeInfo::ParseNames(text).size(), text.size() / 3); });
}

TEST(ReferenceTables, LinksToEachTable)
{
    std::ostringstream out;
    // Name lists come first, then bitfields, then enums. The display name serves as both target
    // and label of a link, spaces included.
    EmitReferenceTableNav(out, ValueDecodeInfo(), kCreatures1);
    EXPECT_THAT(out.str(), StartsWith("<a href=\"#Chemicals\">Chemicals</a> <a href=\"#Drives\">Drives</a> "));
    EXPECT_THAT(out.str(), HasSubstr("<a href=\"#ATTR Bits\">ATTR Bits</a> "));
    EXPECT_THAT(out.str(), HasSubstr("<a href=\"#Broadcast Mode Values\">Broadcast Mode Values</a> <p>\n"));

    // Empties the stream so that the next comparison sees just the second output.
    out.str("");
    EmitReferenceTableNav(out, ValueDecodeInfo(), GameVersion::Unknown);
    // A game without tables still gets the closing paragraph mark.
    EXPECT_EQ(out.str(), "<p>\n");
}
