#include "caos/ReferenceTables.h"

#include "core/TextUtil.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ostream>

namespace {

constexpr const char* kNameListTitles[] = {"Chemicals",   "Stimuli", "Drives", "Script Events", "Messages",
                                           "CA Channels", "Nouns",   "Verbs",  "Decisions",     "Agent Categories"};

using Row = std::vector<std::string>;

/// Writes the section of one table.
void EmitTable(std::ostream& out, const std::string& title, const Row& headings, const std::vector<Row>& rows)
{
    if (rows.empty())
        return;
    EmitSectionHeading(out, title, title);
    out << "\n<table align=center border=1 cellpadding=3 cellspacing=0 width=\"60%\">\n<tr>";
    for (const std::string& heading : headings)
        out << "<th>" << heading << "</th>";
    out << "</tr>\n";
    for (const Row& row : rows) {
        out << "<tr>";
        for (const std::string& cell : row)
            out << "<td class=\"description\">" << HtmlEscape(cell) << "</td>";
        out << "</tr>\n";
    }
    out << "</table>\n";
}

} // namespace

const char* NameListTitle(ValueDecodeInfo::NameListID id)
{
    const auto index = static_cast<std::size_t>(id);
    return index < std::size(kNameListTitles) ? kNameListTitles[index] : "";
}

bool IsNameListTitle(std::string_view text)
{
    return std::ranges::find(kNameListTitles, text) != std::end(kNameListTitles);
}

void EmitIndexLink(std::ostream& out, std::string_view anchor, std::string_view title)
{
    out << "<a href=\"#" << HtmlEscape(anchor) << "\">" << HtmlEscape(title) << "</a> ";
}

void EmitSectionHeading(std::ostream& out, std::string_view anchor, std::string_view title)
{
    out << "<p><hr width=\"90%\" align=\"center\"><div align=\"center\"><h2><a name=\"" << HtmlEscape(anchor) << "\">"
        << HtmlEscape(title) << "</a></h2></div>";
}

void EmitReferenceTableNav(std::ostream& out, const ValueDecodeInfo& info, GameVersion game)
{
    const auto link = [&out](const std::string& title) { EmitIndexLink(out, title, title); };
    for (const auto& [id, name] : info.GetNameListsForGame(game))
        link(NameListTitle(id));
    for (const auto& [id, name] : info.GetBitfieldsForGame(game))
        link(name + " Bits");
    for (const auto& [id, name] : info.GetEnumsForGame(game))
        link(name + " Values");
    out << "<p>\n";
}

void EmitReferenceTables(std::ostream& out, const ValueDecodeInfo& info, GameVersion game)
{
    out << "<p><hr width=\"90%\" align=\"center\"><div align=\"center\"><h1>Reference Tables</h1></div>\n";
    for (const auto& [id, name] : info.GetNameListsForGame(game)) {
        const ValueDecodeInfo::NameList& names = *info.GetNameList(id);
        std::vector<Row> rows;
        for (const auto& [number, text] : std::map<int, std::string>(names.begin(), names.end()))
            rows.push_back({std::to_string(number), text});
        EmitTable(out, NameListTitle(id), {"Index", "Name"}, rows);
    }
    for (const auto& [id, name] : info.GetBitfieldsForGame(game)) {
        std::vector<Row> rows;
        for (const BitDefinition& bit : info.GetBitfieldDefs(id))
            rows.push_back({std::to_string(bit.bit), bit.name, bit.description ? bit.description : ""});
        EmitTable(out, name + " Bits", {"Value", "Name", "Description"}, rows);
    }
    for (const auto& [id, name] : info.GetEnumsForGame(game)) {
        std::vector<Row> rows;
        for (const ValueDecodeInfo::EnumEntry& entry : info.GetEnumDefs(id, game))
            rows.push_back({std::to_string(entry.value), entry.name});
        EmitTable(out, name + " Values", {"Value", "Name"}, rows);
    }
}
