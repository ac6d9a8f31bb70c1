#include "caos/ValueDecodeInfo.h"

#include "caos/DataText.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr const char* kUnknown = "(unknown)";

using MappingEntry = ValueDecodeInfo::MappingEntry;

/// The rows of the mapping table that hold for a game, in their order.
auto RowsFor(GameVersion version)
{
    return ValueDecodeInfo::GetMappingTable() |
           std::views::filter([games = ValueDecodeInfo::GameMask(version)](const MappingEntry& row) {
               return (row.games & games) != 0;
           });
}

auto RowsOf(const ValueDecodeInfo::TableRef& table, GameVersion version)
{
    return RowsFor(version) | std::views::filter([table](const MappingEntry& row) {
               return row.kind == table.kind && row.id == table.id;
           });
}

/// The tables of one kind that a game uses, in the order in which they first appear.
template<typename ID>
std::vector<std::pair<ID, std::string>> TablesForGame(TableKind kind, GameVersion version)
{
    std::vector<std::pair<ID, std::string>> tables;
    for (const MappingEntry& row : RowsFor(version)) {
        const ID id = static_cast<ID>(row.id);
        if (row.kind == kind && std::ranges::find(tables, id, &std::pair<ID, std::string>::first) == tables.end())
            tables.emplace_back(id, row.displayName);
    }
    return tables;
}

std::string PadLeft(const std::string& text, std::size_t width)
{
    return std::string(width - std::min(width, text.size()), ' ') + text;
}

/// One line for each bit that is set, and one for those that nobody knows.
std::string DescribeBits(std::span<const BitDefinition> bits, int value)
{
    int highest = 0;
    int known = 0;
    for (const BitDefinition& bit : bits) {
        highest = std::max(highest, bit.bit);
        known |= bit.bit;
    }
    const std::size_t width = std::to_string(highest).size();

    std::string lines;
    for (const BitDefinition& bit : bits) {
        if ((value & bit.bit) != 0)
            lines += PadLeft(std::to_string(bit.bit), width) + "  " + bit.name + "\n";
    }
    if (lines.empty())
        lines = "(none)\n";
    if (const int rest = value & ~known; rest != 0)
        lines += PadLeft(std::to_string(rest), width) + "  (unknown bits)\n";
    return lines;
}

} // namespace

void ValueDecodeInfo::Load(GameVersion version, const Resolver& resolve)
{
    game = version;
    chemicals = LoadNameFile(resolve("chemicals.txt"));
    stimuli = LoadNameFile(resolve("stimuli.txt"));
    drives = LoadNameFile(resolve("drives.txt"));
    scriptEvents = LoadNameFile(resolve("script_events.txt"));
    messages = LoadNameFile(resolve("messages.txt"));

    const bool isNewer = IsNewerGame(version);
    caChannels = isNewer ? LoadNameFile(resolve("ca_channels.txt")) : NameList();
    nouns = isNewer ? LoadNameFile(resolve("nouns.txt")) : NameList();
    verbs = isNewer ? LoadNameFile(resolve("verbs.txt")) : NameList();
    agentCategories = BuiltInAgentCategories(version);
}

ValueDecodeInfo::NameList ValueDecodeInfo::LoadNameFile(const std::filesystem::path& path)
{
    const std::optional<std::string> text = ReadDataText(path);
    return text ? ParseNames(*text) : NameList();
}

ValueDecodeInfo::NameList ValueDecodeInfo::ParseNames(std::string_view text)
{
    NameList names;
    for (std::string_view line : DataLines(text)) {
        const std::size_t bar = line.find('|');
        if (bar == std::string_view::npos || bar + 1 == line.size())
            continue;
        if (const std::optional<int> number = LeadingInt(line.substr(0, bar)))
            names[*number] = line.substr(bar + 1);
    }
    return names;
}

const MappingEntry* ValueDecodeInfo::FindMapping(std::string_view command, int argIndex, GameVersion version) const
{
    for (const MappingEntry& row : RowsFor(version)) {
        if (row.argIndex == argIndex && row.command == command)
            return &row;
    }
    return nullptr;
}

std::string ValueDecodeInfo::TryDecode(std::string_view command, int argIndex, int value, GameVersion version) const
{
    const MappingEntry* row = FindMapping(command, argIndex, version);
    if (!row)
        return {};
    const std::string header = row->displayName;
    const std::string number = std::to_string(value);
    if (row->kind == TableKind::Bitfield) {
        const auto bits = GetBitfieldDefs(static_cast<BitfieldID>(row->id));
        return header + " = " + number + "\n\n" + DescribeBits(bits, value);
    }

    const std::string start = header + " " + number + " = ";
    if (row->kind == TableKind::NameList) {
        const NameList& names = *GetNameList(static_cast<NameListID>(row->id));
        const auto name = names.find(value);
        return start + (name == names.end() ? kUnknown : name->second);
    }
    const auto values = GetEnumDefs(static_cast<EnumID>(row->id), version);
    const auto entry = std::ranges::find(values, value, &EnumEntry::value);
    if (entry == values.end())
        return start + kUnknown;
    return start + entry->name + (entry->description ? std::string("\n") + entry->description : std::string());
}

std::vector<ValueDecodeInfo::TableRef> ValueDecodeInfo::GetTablesForKeyword(std::string_view keyword,
                                                                            GameVersion version) const
{
    std::vector<const MappingEntry*> rows;
    for (const MappingEntry& row : RowsFor(version)) {
        if (row.command == keyword)
            rows.push_back(&row);
    }
    std::ranges::stable_sort(rows, {}, &MappingEntry::argIndex);

    std::vector<TableRef> tables;
    for (const MappingEntry* row : rows) {
        const TableRef table{row->kind, row->id};
        if (std::ranges::find(tables, table) == tables.end())
            tables.push_back(table);
    }
    return tables;
}

std::string ValueDecodeInfo::GetTableDisplayName(const TableRef& table, GameVersion version) const
{
    for (const MappingEntry& row : RowsOf(table, version))
        return row.displayName;
    return {};
}

std::vector<ValueDecodeInfo::UsageEntry> ValueDecodeInfo::GetTableUsages(const TableRef& table,
                                                                         GameVersion version) const
{
    std::vector<UsageEntry> usages;
    for (const MappingEntry& row : RowsOf(table, version))
        usages.push_back({std::string(row.command), row.argIndex});
    return usages;
}

std::vector<std::pair<ValueDecodeInfo::NameListID, std::string>>
ValueDecodeInfo::GetNameListsForGame(GameVersion version) const
{
    return TablesForGame<NameListID>(TableKind::NameList, version);
}

std::vector<std::pair<ValueDecodeInfo::BitfieldID, std::string>>
ValueDecodeInfo::GetBitfieldsForGame(GameVersion version) const
{
    return TablesForGame<BitfieldID>(TableKind::Bitfield, version);
}

std::vector<std::pair<ValueDecodeInfo::EnumID, std::string>> ValueDecodeInfo::GetEnumsForGame(GameVersion version) const
{
    return TablesForGame<EnumID>(TableKind::Enum, version);
}

const ValueDecodeInfo::NameList* ValueDecodeInfo::GetNameList(NameListID id) const
{
    switch (id) {
    case NameListID::Chemical:
        return &chemicals;
    case NameListID::Stimulus:
        return &stimuli;
    case NameListID::Drive:
        return &drives;
    case NameListID::ScriptEvent:
        return &scriptEvents;
    case NameListID::Message:
        return &messages;
    case NameListID::CAChannel:
        return &caChannels;
    case NameListID::Noun:
        return &nouns;
    case NameListID::Verb:
    case NameListID::Decision:
        return &verbs;
    case NameListID::AgentCategory:
        return &agentCategories;
    }
    return nullptr;
}
