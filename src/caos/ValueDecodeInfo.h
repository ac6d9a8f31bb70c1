#pragma once

#include "core/GameVersion.h"

#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

/// What a table of values holds: names of numbers read from a file, bits, or built-in names of numbers.
enum class TableKind : int
{
    NameList,
    Bitfield,
    Enum,
};

/// One bit of a number that is made of bits.
struct BitDefinition
{
    int bit;
    const char* name;
    const char* description = nullptr; ///< null where there is none
};

/// Knows which arguments of which commands stand for something, and for what: a chemical, a season, a set of bits.
class ValueDecodeInfo
{
public:
    using NameList = std::unordered_map<int, std::string>;
    /// Finds the file that a name such as "chemicals.txt" stands for.
    using Resolver = std::function<std::filesystem::path(const std::string&)>;

    enum class NameListID : int
    {
        Chemical,
        Stimulus,
        Drive,
        ScriptEvent,
        Message,
        CAChannel,
        Noun,
        Verb,
        Decision, ///< shares the names of the verbs
        AgentCategory,
    };

    enum class BitfieldID : int
    {
        Attr,
        BhvrPermissions,
        Imsk,
        Wolf,
        Scol,
        Mute,
        Ject,
        Justification,
        Bump,
        Snds,
        StimulusFeatures,
    };

    enum class EnumID : int
    {
        BhvrClick,
        LifeStage,
        Season,
        TimeOfDay,
        Direction,
        MovementStatus,
        ActiveState,
        Gender,
        Faculty,
        Algorithm,
        VolumeChannel,
        TrackStyle,
        Transition,
        ActivationFunction,
        MonikerStatus,
        HeapInfo,
        MouseBehaviour,
        RoomType,
        LifeEventType,
        ButtonFlag,
        BroadcastMode,
    };

    /// Names one table of any kind.
    struct TableRef
    {
        TableKind kind = TableKind::NameList;
        int id = 0; ///< a `NameListID`, `BitfieldID` or `EnumID`

        bool operator==(const TableRef&) const = default;
    };

    /// Says that one argument of a command is a value of a table.
    struct MappingEntry
    {
        std::string_view command; ///< in lower case, the words joined by one blank
        int argIndex;             ///< counted from 0
        int games;                ///< bits as in `GameMask`
        TableKind kind;
        int id;
        const char* displayName;
    };

    struct EnumEntry
    {
        int value;
        const char* name;
        const char* description = nullptr; ///< null where there is none
    };

    struct UsageEntry
    {
        std::string command;
        int argIndex;
    };

    NameList chemicals;
    NameList stimuli;
    NameList drives;
    NameList scriptEvents;
    NameList messages;
    NameList caChannels;
    NameList nouns;
    NameList verbs;
    NameList agentCategories;
    GameVersion game = GameVersion::Unknown; ///< the game of the last `Load`

    /// Replaces all names with those of a game. A missing file gives no names.
    void Load(GameVersion version, const Resolver& resolve);

    /// Reads lines of a number, "|" and a name.
    static NameList LoadNameFile(const std::filesystem::path& path);
    static NameList ParseNames(std::string_view text);

    /// The bit that stands for a game in `MappingEntry::games`. The newer games share one.
    static int GameMask(GameVersion version);
    static std::span<const MappingEntry> GetMappingTable();

    /// The table that an argument's values come from, or null. The command is given as in `MappingEntry`.
    const MappingEntry* FindMapping(std::string_view command, int argIndex, GameVersion version) const;

    /// What an argument's value means, for people; empty when it has no table.
    std::string TryDecode(std::string_view command, int argIndex, int value, GameVersion version) const;

    /// The tables of a command's arguments, in the order of the arguments, each once.
    std::vector<TableRef> GetTablesForKeyword(std::string_view keyword, GameVersion version) const;
    std::string GetTableDisplayName(const TableRef& table, GameVersion version) const;
    std::vector<UsageEntry> GetTableUsages(const TableRef& table, GameVersion version) const;

    /// The tables that a game has, with their names.
    std::vector<std::pair<NameListID, std::string>> GetNameListsForGame(GameVersion version) const;
    std::vector<std::pair<BitfieldID, std::string>> GetBitfieldsForGame(GameVersion version) const;
    std::vector<std::pair<EnumID, std::string>> GetEnumsForGame(GameVersion version) const;

    /// The contents of a table: null or empty when there is none of that number.
    const NameList* GetNameList(NameListID id) const;
    std::span<const BitDefinition> GetBitfieldDefs(BitfieldID id) const; ///< as in the loaded game
    std::span<const EnumEntry> GetEnumDefs(EnumID id, GameVersion version) const;

private:
    static NameList BuiltInAgentCategories(GameVersion version);
};
