/*
 * Holds the fixed tables that give names to the numbers in command arguments, and the functions
 * that pick the right table for a game. A row of `kMapping` leads from a command, an argument and
 * a set of games to a kind of table and a number within that kind. `GetBitfieldDefs` and
 * `GetEnumDefs` turn that number into a span: they first test for the few tables that differ
 * between games, then index an array kept in the order of the ID enum. Bitfields follow the loaded
 * `game`, enums the version passed in. The spans point at constants and own nothing, while
 * `BuiltInAgentCategories` builds a new map on each call.
 */
#include "caos/ValueDecodeInfo.h"

#include <iterator>

namespace {

using EnumEntry = ValueDecodeInfo::EnumEntry;
using MappingEntry = ValueDecodeInfo::MappingEntry;
using NameListID = ValueDecodeInfo::NameListID;
using BitfieldID = ValueDecodeInfo::BitfieldID;
using EnumID = ValueDecodeInfo::EnumID;
using NumberName = std::pair<int, const char*>;

// Each game group has a bit of its own, so a row of `kMapping` can name several groups in one
// number, to be tested with `&` against the result of `GameMask`.
constexpr int kCreatures1 = 1;
constexpr int kCreatures2 = 2;
constexpr int kNewer = 4;
// 1 | 2 gives 3, which covers the first two games and leaves out the newer ones.
constexpr int kOlder = kCreatures1 | kCreatures2;
// 2 | 4 gives 6, so a row with this mask does not apply to Creatures 1, whose bit is 1.
constexpr int kSinceCreatures2 = kCreatures2 | kNewer;
// 3 | 4 gives 7. A game for which `GameMask` returns 0 shares no bit even with this mask, so no
// row applies to it.
constexpr int kAllGames = kOlder | kNewer;

// The first number of an entry is the mask itself, not the position of the bit: 8 stands for the
// fourth bit. A value is the sum of its entries, so 5 is 1 + 4, "Carryable" and "Activateable".
constexpr BitDefinition kAttrBitsC1[] = {
    {1, "Carryable", "Creature can pick up object"},  {2, "Mouseable", "Mouse can pick up object"},
    {4, "Activateable", "Mouse can activate object"}, {8, "Container", "Can carry other objects (vehicles only)"},
    {16, "Invisible", "Creatures don't see it"},      {32, "Floatable", "Floats relative to screen, not world"},
    {64, "Wallbound", "Limited by room walls"},       {128, "Groundbound", "Limited by ground surface"},
};

// Differs from the Creatures 1 table only in the last two entries: 64 and 128 have other names and
// descriptions here. A value of 192 therefore reads "Has Boundaries" and "Suffers Gravity" instead
// of "Wallbound" and "Groundbound".
constexpr BitDefinition kAttrBitsC2[] = {
    {1, "Carryable", "Creature can pick up object"},      {2, "Mouseable", "Mouse can pick up object"},
    {4, "Activateable", "Mouse can activate object"},     {8, "Container", "Can carry other objects (vehicles only)"},
    {16, "Invisible", "Creatures don't see it"},          {32, "Floatable", "Floats relative to screen, not world"},
    {64, "Has Boundaries", "Collision detection active"}, {128, "Suffers Gravity", "Falls when dropped"},
};

// Goes on past 128 with six more bits, and gives 8 another meaning than the older tables: "Greedy
// Cabin" instead of "Container". The tables can't be merged into one for that reason.
constexpr BitDefinition kAttrBitsC3[] = {
    {1, "Carryable", "Creature can pick up agent"},
    {2, "Mouseable", "Mouse can pick up agent"},
    {4, "Activateable", "Mouse can activate agent"},
    {8, "Greedy Cabin", "Grabs nearby agents when picked up"},
    {16, "Invisible", "Creatures don't see it"},
    {32, "Floatable", "Floats relative to camera"},
    {64, "Suffer Collisions", "Collides with room boundaries"},
    {128, "Suffer Physics", "Subject to gravity"},
    {256, "Camera Shy", "Not rendered on camera"},
    {512, "Open Air Cabin", "Vehicle cabin has no walls"},
    {1024, "Rotatable", "Can be rotated"},
    {2048, "Presence", "Has presence in the world"},
    {4096, "Restricted Cabin", "Creature it carries holds still instead of walking about [CE only]"},
    {8192, "Click Through", "Pointer never picks it; clicks reach agents behind [CE only]"},
};

// The table that `kBitfields` holds for `BhvrPermissions`, and so the one used when
// `GetBitfieldDefs` finds no closer match for the game. A value of 3 is 1 + 2, both activations
// without deactivation.
constexpr BitDefinition kTouchBitsC1[] = {
    {1, "Can Activate 1", "Creature can activate 1"},
    {2, "Can Activate 2", "Creature can activate 2"},
    {4, "Can Deactivate", "Creature can deactivate"},
};

// The masks are not consecutive here, so an entry has to be found by its `bit` and not worked out
// from its position in the array.
constexpr BitDefinition kTouchBitsC2[] = {
    {1, "Can Activate 1", "Creature can activate 1"},
    {2, "Can Activate 2", "Creature can activate 2"},
    {4, "Can Deactivate", "Creature can deactivate"},
    {8, "Can Hit", "Creature can hit"},
    {64, "Can Eat", "Creature can eat"},
};

// In the newer games this is the first argument of "bhvr", where the older ones have the click
// type; there the permissions come second. A value of 48 is 16 + 32, "Can Eat" and "Can Pick Up".
constexpr BitDefinition kPermBitsC3[] = {
    {1, "Can Activate 1", "Creature can activate 1"},
    {2, "Can Activate 2", "Creature can activate 2"},
    {4, "Can Deactivate", "Creature can deactivate"},
    {8, "Can Hit", "Creature can hit"},
    {16, "Can Eat", "Creature can eat"},
    {32, "Can Pick Up", "Creature can pick up"},
};

// These entries leave out the description, which is then null by the default in `BitDefinition`.
// Code that prints a description has to test for that first.
constexpr BitDefinition kImskBits[] = {
    {1, "Raw Key Down"},  {2, "Raw Key Up"},       {4, "Raw Mouse Move"},       {8, "Raw Mouse Down"},
    {16, "Raw Mouse Up"}, {32, "Raw Mouse Wheel"}, {64, "Raw Translated Char"},
};

// Both arguments of "wolf" are mapped to this one table, so an entry added here shows up for
// either of them. The same holds for "scol" and "mute" with their tables.
constexpr BitDefinition kWolfBits[] = {
    {1, "Display Rendering", "Toggle display rendering on/off"},
    {2, "Fastest Ticks", "Ignore 20fps cap for fastest possible ticks"},
    {4, "Refresh Display", "Refresh display at end of each tick"},
    {8, "Autokill", "Kill agents with run errors"},
};

constexpr BitDefinition kScolBits[] = {
    {1, "Edge Scrolling", "Scroll when the pointer reaches the edge of the screen."},
    {2, "Keyboard Scrolling", "Keyboard arrow scrolling"},
    {4, "Middle Mouse Drag", "Middle mouse button dragging"},
    {8, "Mouse Wheel", "Mouse wheel scrolling"},
};

constexpr BitDefinition kMuteBits[] = {
    {1, "Sound", "Sound effects muted"},
    {2, "Music", "Music muted"},
};

// The parts can be combined: 7 is 1 + 2 + 4 and names all three sections, 6 leaves out the remove
// script.
constexpr BitDefinition kJectBits[] = {
    {1, "Remove Script", "Run remove script section"},
    {2, "Event Scripts", "Install event scripts"},
    {4, "Install Script", "Run install script section"},
};

// Horizontal and vertical placement share one number. A value of 10 is 2 + 8, "Center" and
// "Middle", which centers the text both ways.
constexpr BitDefinition kFrmtBits[] = {
    {1, "Right", "Right-justify text"},
    {2, "Center", "Center text horizontally"},
    {4, "Bottom", "Bottom-align text"},
    {8, "Middle", "Vertically center text"},
    {16, "Last Page Scroll", "Scroll to last page"},
};

// More than one side can be set at once: 9 is 1 + 8, the left wall and the floor.
constexpr BitDefinition kBumpBits[] = {
    {1, "Hit Left", "Collided with left wall"},
    {2, "Hit Right", "Collided with right wall"},
    {4, "Hit Top", "Collided with ceiling"},
    {8, "Hit Bottom", "Collided with floor"},
};

constexpr BitDefinition kSndsBits[] = {
    {1, "Sound On", "Sound system enabled"},
    {2, "Continuous", "Sound plays continuously (not just foreground)"},
};

// A table with a single bit is still a bitfield: only the lowest bit of the argument has a name,
// whatever else is set in the value.
constexpr BitDefinition kStimFeaturesBits[] = {
    {1, "Modulate by signal strength"},
};

// From here on the tables are enums: a value stands for one entry as a whole and is not split into
// bits. A value of 3 is "Toggle", not entries 1 and 2 together.
constexpr EnumEntry kBhvrClickTypes[] = {
    {0, "No effect", "Clicks have no effect"},
    {1, "Monostable", "Clicks activate; further clicks have no effect until object is inactive again"},
    {2, "Retriggerable monostable", "Clicks activate even if already active"},
    {3, "Toggle", "First click activates, second deactivates"},
    {4, "Cycle", "Clicks cycle through Activate 1, Activate 2, and Deactivate."},
};

// Used for Creatures 1 only, through a test in `GetEnumDefs`. The numbers agree with `kCageC2C3`
// at 0, 1 and 4 but not elsewhere: 5 is "Senior" here and "Old" there, so a stage can't be named
// without knowing the game.
constexpr EnumEntry kCageC1[] = {
    {0, "Embryo"}, {1, "Child"}, {2, "Youth"}, {3, "Adolescent"}, {4, "Adult"}, {5, "Senior"}, {6, "Old"},
};

// The default for life stages in `kEnums`, given for any version but Creatures 1.
constexpr EnumEntry kCageC2C3[] = {
    {0, "Embryo"}, {1, "Child"}, {2, "Adolescent"}, {3, "Youth"}, {4, "Adult"}, {5, "Old"}, {6, "Senile"},
};

constexpr EnumEntry kSeason[] = {
    {0, "Spring"},
    {1, "Summer"},
    {2, "Autumn"},
    {3, "Winter"},
};

constexpr EnumEntry kTimeOfDay[] = {
    {0, "Dawn"}, {1, "Morning"}, {2, "Afternoon"}, {3, "Evening"}, {4, "Night"},
};

constexpr EnumEntry kDirection[] = {
    {0, "North"},
    {1, "South"},
    {2, "East"},
    {3, "West"},
};

constexpr EnumEntry kMovs[] = {
    {0, "Autonomous"}, {1, "Mouse Driven"}, {2, "Floating"}, {3, "In Vehicle"}, {4, "Carried"},
};

constexpr EnumEntry kActv[] = {
    {0, "Inactive"},
    {1, "Active 1"},
    {2, "Active 2"},
};

constexpr EnumEntry kGender[] = {
    {0, "Not a creature"},
    {1, "Male"},
    {2, "Female"},
};

constexpr EnumEntry kFaculty[] = {
    {0, "Sensory"},      {1, "Brain"},      {2, "Motor"}, {3, "Linguistic"}, {4, "Biochemistry"},
    {5, "Reproductive"}, {6, "Expressive"}, {7, "Music"}, {8, "Life"},
};

constexpr EnumEntry kCalg[] = {
    {0, "Nearest in X direction"},        {1, "Random"}, {2, "Nearest in current room"}, {3, "Nearest to ground"},
    {4, "Random nearest in X direction"},
};

// The default for volume channels. Number 0 is the music here but the sound effects in `kVolmC3`,
// so using the table of the wrong game would give a believable but false name.
constexpr EnumEntry kVolmC1C2[] = {
    {0, "Music"},
    {1, "Sound effects"},
};

// Has a third channel that `kVolmC1C2` lacks: 2 gets a name only in the newer games.
constexpr EnumEntry kVolmC3[] = {
    {0, "Sound effects"},
    {1, "MIDI"},
    {2, "Generated music"},
};

constexpr EnumEntry kTrackStyle[] = {
    {0, "Brittle"},
    {1, "Flexible"},
    {2, "Hard"},
};

constexpr EnumEntry kTransition[] = {
    {0, "None"},
    {1, "Flip horizontal"},
    {2, "Burst"},
    {3, "Shrink"},
};

// Makes no difference between creature and pointer, unlike the table below, and so has three
// entries where that one has six.
constexpr EnumEntry kKnobFuncC1[] = {
    {0, "Activate 1"},
    {1, "Activate 2"},
    {2, "Deactivate"},
};

// The default for activation functions in `kEnums`. The first three entries belong to creatures,
// and the same three actions follow for the pointer, 3 higher: "Activate 2" is 1 for a creature
// and 4 for the pointer.
constexpr EnumEntry kKnobFuncC2[] = {
    {0, "Creature Activate 1"}, {1, "Creature Activate 2"}, {2, "Creature Deactivate"},
    {3, "Pointer Activate 1"},  {4, "Pointer Activate 2"},  {5, "Pointer Deactivate"},
};

constexpr EnumEntry kOoww[] = {
    {0, "Never existed"}, {1, "Slot (genome only)"}, {2, "Created (NEW: CREA)"}, {3, "Born"},
    {4, "Exported"},      {5, "Dead (body exists)"}, {6, "Dead (body gone)"},    {7, "Unreferenced genome"},
};

constexpr EnumEntry kHeap[] = {
    {0, "Allocated heap memory"},
    {1, "Total agents"},
    {2, "Creatures only"},
};

constexpr EnumEntry kMous[] = {
    {0, "Normal"},
    {1, "Right button acts as left"},
    {2, "Left button acts as right"},
};

// Starts at -1, so a value is not the index of its entry: 0, "Under surface", is the second one.
// Entries have to be looked up by `value`.
constexpr EnumEntry kRoomType[] = {
    {-1, "Invalid"}, {0, "Under surface"}, {1, "On surface"}, {2, "In sea"}, {3, "In sky"},
};

constexpr EnumEntry kHistEvent[] = {
    {0, "Conceived"},     {1, "Spliced"},       {2, "Engineered"},
    {3, "Born"},          {4, "Aged"},          {5, "Exported"},
    {6, "Imported"},      {7, "Died"},          {8, "Became pregnant"},
    {9, "Impregnated"},   {10, "Child born"},   {11, "Laid by mother"},
    {12, "Laid an egg"},  {13, "Photographed"}, {14, "Cloned"},
    {15, "Clone source"}, {16, "Warped out"},   {17, "Warped in"},
};

// Has no entry for 0. Although 3 is 1 | 2, the table is an enum, so the combination needs an entry
// of its own and reads "Both".
constexpr EnumEntry kKmsgFlag[] = {
    {1, "Creature only"},
    {2, "Pointer only"},
    {3, "Both"},
};

constexpr EnumEntry kBbdEmit[] = {
    {0, "Visual"},
    {1, "Spoken"},
};

// Pairs with plain text pointers can be constants, which a `NameList` with its strings can't be.
// The strings are made when `BuiltInAgentCategories` copies the pairs into a map.
constexpr NumberName kCreatures3Categories[] = {
    {0, "self"},       {1, "hand"},          {2, "door"},        {3, "seed"},        {4, "plant"},
    {5, "weed"},       {6, "leaf"},          {7, "flower"},      {8, "fruit"},       {9, "manky"},
    {10, "detritus"},  {11, "food"},         {12, "button"},     {13, "bug"},        {14, "pest"},
    {15, "critter"},   {16, "beast"},        {17, "nest"},       {18, "animal egg"}, {19, "weather"},
    {20, "bad"},       {21, "toy"},          {22, "incubator"},  {23, "dispenser"},  {24, "tool"},
    {25, "potion"},    {26, "elevator"},     {27, "teleporter"}, {28, "machinery"},  {29, "creature egg"},
    {30, "norn home"}, {31, "grendel home"}, {32, "ettin home"}, {33, "gadget"},     {34, "portal"},
    {35, "vehicle"},   {36, "norn"},         {37, "grendel"},    {38, "ettin"},      {39, "something"}};

// The numbers have gaps: 5, 17 to 19 and 27 are not listed, so the map built from this table has
// no entry for them. The gaps are why each name carries its number instead of relying on its
// place.
constexpr NumberName kCreaturesVillageCategories[] = {
    {0, "self"},         {1, "hand"},           {2, "toy"},          {3, "big toy"},  {4, "stuff"},
    {6, "atmos thing"},  {7, "creepy thing"},   {8, "carryable"},    {9, "lift"},     {10, "slide"},
    {11, "instrument"},  {12, "hive & bball"},  {13, "assorted"},    {14, "egg etc"}, {15, "rotten fruit"},
    {16, "animal"},      {20, "bird"},          {21, "door"},        {22, "cheese"},  {23, "cake"},
    {24, "carb"},        {25, "cake tin"},      {26, "clothing"},    {28, "cloud"},   {29, "helper"},
    {30, "educational"}, {31, "nasty critter"}, {32, "bits & bobs"}, {33, "weather"}, {34, "friend"},
    {35, "machine"},     {36, "male norn"},     {37, "female norn"}, {38, "ettin"},   {39, "unclassified"}};

// Ends at 10, far below the 39 of the other two lists; a higher category has no name in this game.
constexpr NumberName kSeaMonkeysCategories[] = {
    {0, "Pointer"}, {1, "male sea monkey"}, {2, "female sea monkey"}, {3, "friendly dwellers"},
    {4, "pearls"},  {5, "nasty evil fish"}, {6, "happy devices"},     {7, "food"},
    {8, "oxygen"},  {9, "snail"},           {10, "hot makers"}};

// The three overloads set the `TableKind` from the type of the ID, so a row can't pair a number
// with the wrong kind. That matters because the numbers overlap: 2 is `Drive`, `Imsk` or `Season`,
// depending on the kind.
constexpr MappingEntry Row(const char* command, int argIndex, int games, NameListID id, const char* name)
{
    // The ID has to be cast because `MappingEntry` keeps a plain `int` for all three enums. The
    // command is kept as a view, so its text must outlive the row, as the string literals in
    // `kMapping` do.
    return {command, argIndex, games, TableKind::NameList, static_cast<int>(id), name};
}

constexpr MappingEntry Row(const char* command, int argIndex, int games, BitfieldID id, const char* name)
{
    // `BitfieldID::Wolf`, for example, becomes the kind `Bitfield` with the number 3, which
    // `TableOf` later uses as an index into `kBitfields`.
    return {command, argIndex, games, TableKind::Bitfield, static_cast<int>(id), name};
}

constexpr MappingEntry Row(const char* command, int argIndex, int games, EnumID id, const char* name)
{
    return {command, argIndex, games, TableKind::Enum, static_cast<int>(id), name};
}

// A command and argument may appear twice if the games differ: argument 0 of "bhvr" is the click
// type in the older games and the permissions in the newer ones. Rows for the same argument must
// not share a game, or the table would be ambiguous. The "writ" forms of "stim", "stm#", "mesg"
// and "sway" number their arguments one higher than their sister forms: the drives of "sway shou"
// are at 0, 2, 4 and 6, those of "sway writ" at 1, 3, 5 and 7.
constexpr MappingEntry kMapping[] = {
    Row("attr", 0, kAllGames, BitfieldID::Attr, "ATTR"),
    Row("bhvr", 0, kOlder, EnumID::BhvrClick, "BHVR Click"),
    Row("bhvr", 1, kOlder, BitfieldID::BhvrPermissions, "BHVR Permissions"),
    Row("bhvr", 0, kNewer, BitfieldID::BhvrPermissions, "BHVR Permissions"),
    Row("chem", 0, kAllGames, NameListID::Chemical, "Chemical"),
    Row("driv", 0, kAllGames, NameListID::Drive, "Drive"),
    Row("stm# shou", 0, kOlder, NameListID::Stimulus, "Stimulus"),
    Row("stm# sign", 0, kOlder, NameListID::Stimulus, "Stimulus"),
    Row("stm# tact", 0, kOlder, NameListID::Stimulus, "Stimulus"),
    Row("stm# writ", 1, kOlder, NameListID::Stimulus, "Stimulus"),
    Row("stim shou", 0, kNewer, NameListID::Stimulus, "Stimulus"),
    Row("stim sign", 0, kNewer, NameListID::Stimulus, "Stimulus"),
    Row("stim tact", 0, kNewer, NameListID::Stimulus, "Stimulus"),
    Row("stim writ", 1, kNewer, NameListID::Stimulus, "Stimulus"),
    Row("mesg shou", 0, kOlder, NameListID::Message, "Message"),
    Row("mesg sign", 0, kOlder, NameListID::Message, "Message"),
    Row("mesg tact", 0, kOlder, NameListID::Message, "Message"),
    Row("mesg writ", 1, kAllGames, NameListID::Message, "Message"),
    Row("mesg wrt+", 1, kNewer, NameListID::Message, "Message"),
    Row("clac", 0, kNewer, NameListID::Message, "Message"),
    Row("scrp", 3, kAllGames, NameListID::ScriptEvent, "Script Event"),
    Row("scrx", 3, kOlder, NameListID::ScriptEvent, "Script Event"),
    Row("emit", 0, kNewer, NameListID::CAChannel, "CA Channel"),
    Row("prop", 1, kNewer, NameListID::CAChannel, "CA Channel"),
    Row("altr", 1, kNewer, NameListID::CAChannel, "CA Channel"),
    Row("rate", 1, kNewer, NameListID::CAChannel, "CA Channel"),
    Row("cacl", 3, kNewer, NameListID::CAChannel, "CA Channel"),
    Row("urge shou", 1, kNewer, NameListID::Verb, "Verb"),
    Row("urge sign", 1, kNewer, NameListID::Verb, "Verb"),
    Row("urge tact", 1, kNewer, NameListID::Verb, "Verb"),
    Row("urge writ", 1, kNewer, NameListID::Noun, "Noun"),
    Row("urge writ", 3, kNewer, NameListID::Verb, "Verb"),
    Row("sway shou", 0, kNewer, NameListID::Drive, "Drive"),
    Row("sway shou", 2, kNewer, NameListID::Drive, "Drive"),
    Row("sway shou", 4, kNewer, NameListID::Drive, "Drive"),
    Row("sway shou", 6, kNewer, NameListID::Drive, "Drive"),
    Row("sway sign", 0, kNewer, NameListID::Drive, "Drive"),
    Row("sway sign", 2, kNewer, NameListID::Drive, "Drive"),
    Row("sway sign", 4, kNewer, NameListID::Drive, "Drive"),
    Row("sway sign", 6, kNewer, NameListID::Drive, "Drive"),
    Row("sway tact", 0, kNewer, NameListID::Drive, "Drive"),
    Row("sway tact", 2, kNewer, NameListID::Drive, "Drive"),
    Row("sway tact", 4, kNewer, NameListID::Drive, "Drive"),
    Row("sway tact", 6, kNewer, NameListID::Drive, "Drive"),
    Row("sway writ", 1, kNewer, NameListID::Drive, "Drive"),
    Row("sway writ", 3, kNewer, NameListID::Drive, "Drive"),
    Row("sway writ", 5, kNewer, NameListID::Drive, "Drive"),
    Row("sway writ", 7, kNewer, NameListID::Drive, "Drive"),
    Row("adin", 0, kNewer, NameListID::Verb, "Verb"),
    Row("adin", 1, kNewer, NameListID::Noun, "Noun"),
    Row("adin", 3, kNewer, NameListID::Drive, "Drive"),
    Row("decn", 0, kNewer, NameListID::Decision, "Decision"),
    Row("stim shou", 4, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim shou", 6, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim shou", 8, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim shou", 10, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim sign", 4, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim sign", 6, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim sign", 8, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim sign", 10, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim tact", 4, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim tact", 6, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim tact", 8, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim tact", 10, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim writ", 5, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim writ", 7, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim writ", 9, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim writ", 11, kOlder, NameListID::Chemical, "Chemical"),
    Row("stim shou", 3, kOlder, BitfieldID::StimulusFeatures, "Stimulus Features"),
    Row("stim sign", 3, kOlder, BitfieldID::StimulusFeatures, "Stimulus Features"),
    Row("stim tact", 3, kOlder, BitfieldID::StimulusFeatures, "Stimulus Features"),
    Row("stim writ", 4, kOlder, BitfieldID::StimulusFeatures, "Stimulus Features"),
    Row("imsk", 0, kNewer, BitfieldID::Imsk, "IMSK"),
    Row("wolf", 0, kNewer, BitfieldID::Wolf, "WOLF"),
    Row("wolf", 1, kNewer, BitfieldID::Wolf, "WOLF"),
    Row("scol", 0, kNewer, BitfieldID::Scol, "SCOL"),
    Row("scol", 1, kNewer, BitfieldID::Scol, "SCOL"),
    Row("mute", 0, kNewer, BitfieldID::Mute, "MUTE"),
    Row("mute", 1, kNewer, BitfieldID::Mute, "MUTE"),
    Row("ject", 1, kNewer, BitfieldID::Ject, "JECT"),
    Row("frmt", 6, kNewer, BitfieldID::Justification, "Justification"),
    Row("bump", 0, kOlder, BitfieldID::Bump, "BUMP"),
    Row("snds", 0, kOlder, BitfieldID::Snds, "SNDS"),
    Row("cage", 0, kAllGames, EnumID::LifeStage, "Life Stage"),
    Row("sean", 0, kSinceCreatures2, EnumID::Season, "Season"),
    Row("tmod", 0, kCreatures2, EnumID::TimeOfDay, "Time of Day"),
    Row("time", 0, kNewer, EnumID::TimeOfDay, "Time of Day"),
    Row("dirn", 0, kAllGames, EnumID::Direction, "Direction"),
    Row("movs", 0, kNewer, EnumID::MovementStatus, "Movement Status"),
    Row("actv", 0, kOlder, EnumID::ActiveState, "Active State"),
    Row("gend", 0, kAllGames, EnumID::Gender, "Gender"),
    Row("soul", 0, kNewer, EnumID::Faculty, "Faculty"),
    Row("step", 0, kNewer, EnumID::Faculty, "Faculty"),
    Row("calg", 1, kNewer, EnumID::Algorithm, "Algorithm"),
    Row("volm", 0, kAllGames, EnumID::VolumeChannel, "Volume Channel"),
    Row("trck", 3, kNewer, EnumID::TrackStyle, "Track Style"),
    Row("trck", 4, kNewer, EnumID::Transition, "Transition"),
    Row("meta", 3, kNewer, EnumID::Transition, "Transition"),
    Row("bkgd", 2, kNewer, EnumID::Transition, "Transition"),
    Row("knob", 0, kOlder, EnumID::ActivationFunction, "Activation Function"),
    Row("ooww", 0, kNewer, EnumID::MonikerStatus, "Moniker Status"),
    Row("heap", 0, kNewer, EnumID::HeapInfo, "Heap Info"),
    Row("mous", 0, kNewer, EnumID::MouseBehaviour, "Mouse Behaviour"),
    Row("rtyp", 0, kCreatures2, EnumID::RoomType, "Room Type"),
    Row("aim:", 0, kOlder, EnumID::ActiveState, "Activation"),
    Row("hist evnt", 1, kNewer, EnumID::LifeEventType, "Life Event Type"),
    Row("hist find", 1, kNewer, EnumID::LifeEventType, "Life Event Type"),
    Row("hist finr", 1, kNewer, EnumID::LifeEventType, "Life Event Type"),
    Row("kmsg", 1, kCreatures2, EnumID::ButtonFlag, "Button Flag"),
    Row("bbd: emit", 0, kOlder, EnumID::BroadcastMode, "Broadcast Mode"),
    Row("cato", 0, kNewer, NameListID::AgentCategory, "Agent Category"),
    Row("catx", 0, kNewer, NameListID::AgentCategory, "Agent Category"),
};

/// By `BitfieldID`.
constexpr std::span<const BitDefinition> kBitfields[] = {
    kAttrBitsC1, kTouchBitsC1, kImskBits, kWolfBits, kScolBits,         kMuteBits,
    kJectBits,   kFrmtBits,    kBumpBits, kSndsBits, kStimFeaturesBits,
};

/// By `EnumID`.
constexpr std::span<const EnumEntry> kEnums[] = {
    kBhvrClickTypes, kCageC2C3, kSeason, kTimeOfDay, kDirection,  kMovs,       kActv,
    kGender,         kFaculty,  kCalg,   kVolmC1C2,  kTrackStyle, kTransition, kKnobFuncC2,
    kOoww,           kHeap,     kMous,   kRoomType,  kHistEvent,  kKmsgFlag,   kBbdEmit,
};

// Works only while the arrays keep the order of their enums: `EnumID::Season` is 2 and must find
// `kSeason` in third place. A new ID put in the middle of an enum needs its table at the same
// place in the array, since the compiler doesn't notice a shift. The length is deduced from the
// array, so it needs no upkeep.
template<typename Entry, std::size_t count, typename ID>
std::span<const Entry> TableOf(const std::span<const Entry> (&tables)[count], ID id)
{
    // An ID may be cast from any `int`, such as the one in a `TableRef`. A negative one turns into
    // a huge unsigned number here, so the one comparison below rejects numbers that are too low as
    // well as too high.
    const auto index = static_cast<std::size_t>(id);
    // With the 11 bitfields, index 10 is the last to give a table; 11 gives an empty span, which
    // callers can loop over without a special case.
    return index < count ? tables[index] : std::span<const Entry>();
}

} // namespace

// Returns one bit at most, to be compared with the `games` of a row. For the time of day,
// Creatures 2 gives 2 and matches the row of "tmod", while a newer game gives 4 and matches that
// of "time".
int ValueDecodeInfo::GameMask(GameVersion version)
{
    // All newer games fall together here, so a row of `kMapping` can't tell one of them from
    // another.
    if (IsNewerGame(version))
        return kNewer;
    if (version == GameVersion::Creatures1)
        return kCreatures1;
    // A version that is none of the known games gets 0, which has no bit in common with any mask.
    return version == GameVersion::Creatures2 ? kCreatures2 : 0;
}

std::span<const MappingEntry> ValueDecodeInfo::GetMappingTable()
{
    // The array lives as long as the program, so the span may be kept.
    return kMapping;
}

// Takes the game from the member and not from an argument, so the answer changes with each `Load`.
// Only `Attr` and `BhvrPermissions` differ by game; the other IDs go straight to `kBitfields`.
// With Creatures 2 loaded, bit 64 of `Attr` comes out as "Has Boundaries".
std::span<const BitDefinition> ValueDecodeInfo::GetBitfieldDefs(BitfieldID id) const
{
    if (id == BitfieldID::Attr && game == GameVersion::Creatures2)
        return kAttrBitsC2;
    if (id == BitfieldID::Attr && IsNewerGame(game))
        return kAttrBitsC3;
    if (id == BitfieldID::BhvrPermissions && game == GameVersion::Creatures2)
        return kTouchBitsC2;
    if (id == BitfieldID::BhvrPermissions && IsNewerGame(game))
        return kPermBitsC3;
    // For the two IDs tested above, this gives the Creatures 1 tables, which also serve a game
    // that none of the tests matched.
    return TableOf(kBitfields, id);
}

// Goes by the version passed in and ignores the member `game`, unlike `GetBitfieldDefs`. A test is
// needed only where a game departs from the table in `kEnums`: Creatures 1 for life stages and
// activation functions, the newer games for volume channels. Channel 0 is thus "Sound effects" for
// a newer game and "Music" for the others.
std::span<const EnumEntry> ValueDecodeInfo::GetEnumDefs(EnumID id, GameVersion version) const
{
    if (id == EnumID::LifeStage && version == GameVersion::Creatures1)
        return kCageC1;
    if (id == EnumID::VolumeChannel && IsNewerGame(version))
        return kVolmC3;
    if (id == EnumID::ActivationFunction && version == GameVersion::Creatures1)
        return kKnobFuncC1;
    // Reached with Creatures 1 too, for the enums that have just one table. Whether a command uses
    // such an enum in that game is settled by the masks in `kMapping`, not here.
    return TableOf(kEnums, id);
}

// Compares with single games instead of using `IsNewerGame`, because each of the three has a list
// of its own. The numbers within a list must be distinct, as the map keeps only one name for each.
ValueDecodeInfo::NameList ValueDecodeInfo::BuiltInAgentCategories(GameVersion version)
{
    if (version == GameVersion::Creatures3)
        return NameList(std::begin(kCreatures3Categories), std::end(kCreatures3Categories));
    if (version == GameVersion::CreaturesVillage)
        return NameList(std::begin(kCreaturesVillageCategories), std::end(kCreaturesVillageCategories));
    if (version == GameVersion::SeaMonkeys)
        return NameList(std::begin(kSeaMonkeysCategories), std::end(kSeaMonkeysCategories));
    // Any other game has no built-in categories and gets an empty list.
    return {};
}
