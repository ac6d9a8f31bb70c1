#include "caos/ReferenceTables.h"

#include "core/TextUtil.h"

#include <iterator>
#include <ostream>

const char* NameListTitle(ValueDecodeInfo::NameListID id)
{
    constexpr const char* kTitles[] = {"Chemicals",   "Stimuli", "Drives", "Script Events", "Messages",
                                       "CA Channels", "Nouns",   "Verbs",  "Decisions",     "Agent Categories"};
    const auto index = static_cast<std::size_t>(id);
    return index < std::size(kTitles) ? kTitles[index] : "";
}

void EmitReferenceTableNav(std::ostream& out, const ValueDecodeInfo& info, GameVersion game)
{
    const auto link = [&](const std::string& title) {
        const std::string text = HtmlEscape(title);
        out << "<a href=\"#" << text << "\">" << text << "</a> ";
    };
    for (const auto& [id, name] : info.GetNameListsForGame(game))
        link(NameListTitle(id));
    for (const auto& [id, name] : info.GetBitfieldsForGame(game))
        link(name + " Bits");
    for (const auto& [id, name] : info.GetEnumsForGame(game))
        link(name + " Values");
    out << "<p>\n";
}
