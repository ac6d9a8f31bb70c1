#include "caos/CAOSGuideGenerator.h"

#include "caos/ReferenceTables.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <iterator>
#include <sstream>

namespace {

constexpr const char* kStyle = R"(<style type="text/css"><!--
body { background-color: #ffffff; font-size: 100%; }
a:link { background: transparent; color: #0000ff; }
a:visited { color: #000088; }
a:active { color: #ff0000; }
p { color: #000000; }
h1 { font-size: 150%; font-weight: bolder; }
h2 { font-size: 110%; font-weight: bold; }
td.command { background-color: #f8f8ff; text-align: left; }
td.description { background-color: #ffffff; text-align: left; }
span.vartype { vertical-align: sub; font-size: smaller; font-style: italic; text-transform: lowercase; }
span.command { text-transform: uppercase; font-family: monospace; font-weight: 900; font-size: larger; color: navy; }
span.varname { text-transform: uppercase; }
th { background-color: #f0f0f0; text-align: left; padding: 4px 8px; }
td { padding: 2px 8px; }
--></style>
)";

using Entries = std::vector<CAOSReferenceEntry>;

/// All of the reference, and what only the command table knows. Sorted by name.
Entries CollectAllEntries(const CAOSReference& reference, const CAOSSyntax& syntax)
{
    CAOSReference table;
    table.LoadFromSyntax(syntax);
    Entries entries;
    std::ranges::set_union(reference.Entries(), table.Entries(), std::back_inserter(entries), {},
                           &CAOSReferenceEntry::name, &CAOSReferenceEntry::name);
    return entries;
}

/// The page while it is written. What is in front of the commands and the commands themselves grow side by side.
struct Page
{
    Entries entries;
    CAOSReference::LinkTest isCommand;
    std::ostringstream index;
    std::ostringstream commands;
};

void EmitSpan(std::ostream& out, const char* kind, std::string_view text)
{
    out << "<span class=\"" << kind << "\">" << HtmlEscape(text) << "</span>";
}

void EmitType(std::ostream& out, const std::string& type)
{
    EmitSpan(out, "vartype", "(" + type + ")");
    out << ' ';
}

void EmitSyntax(std::ostream& out, const CAOSReferenceEntry& entry)
{
    const SyntaxParts syntax = SplitSyntax(entry.syntax, entry.name);
    if (syntax.command.empty()) {
        EmitSpan(out, "command", entry.name);
        return;
    }
    EmitSpan(out, "command", syntax.command);
    out << '\n';
    if (!entry.typeText.empty())
        EmitType(out, entry.typeText);
    const bool hasNames = syntax.parameters.size() == entry.paramTypes.size();
    for (std::size_t i = 0; i < entry.paramTypes.size(); ++i) {
        if (hasNames) {
            EmitSpan(out, "varname", syntax.parameters[i]);
            out << ' ';
        }
        EmitType(out, GetTypeAsText(entry.paramTypes[i]));
    }
}

/// Writes the table of one command. Links lead to it by its name, and by a letter if there is one.
void EmitCommandEntry(Page& page, const CAOSReferenceEntry& entry, const std::string& letter = {})
{
    std::ostream& out = page.commands;
    out << "<p><table align=center border=1 cellpadding=3 cellspacing=0 width=\"99%\"><tr><td class=\"command\">\n"
        << "<a name=\"" << HtmlEscape(entry.name) << "\">\n";
    if (!letter.empty())
        out << "<a name=\"" << letter << "\">\n";
    EmitSyntax(out, entry);
    out << "</td></tr>\n<tr><td class=\"description\">";
    const std::string& help = entry.description.empty() ? entry.plainDescription : entry.description;
    out << (help.empty() ? "(No description available)" : CAOSReference::DescriptionToHtml(help, page.isCommand, "#"))
        << "</td></tr></table>\n";
}

void ArrangeByName(Page& page)
{
    std::string lastLetter;
    for (const CAOSReferenceEntry& entry : page.entries) {
        const std::string letter = ToUpper(entry.name.substr(0, 1));
        const bool isNew = letter != lastLetter && !letter.empty() && IsLetter(letter[0]);
        if (isNew) {
            EmitIndexLink(page.index, letter, letter);
            lastLetter = letter;
        }
        EmitCommandEntry(page, entry, isNew ? letter : std::string());
    }
}

/// The category with each word in upper case at its start.
std::string CategoryTitle(std::string title)
{
    for (std::size_t i = 0; i < title.size(); ++i) {
        if (i == 0 || title[i - 1] == ' ' || title[i - 1] == '/')
            title.replace(i, 1, ToUpper(title.substr(i, 1)));
    }
    return title;
}

void ArrangeByCategory(Page& page)
{
    std::map<std::string, std::vector<const CAOSReferenceEntry*>> categories;
    for (const CAOSReferenceEntry& entry : page.entries)
        categories[entry.category.empty() ? "other" : entry.category].push_back(&entry);

    for (const auto& [category, entries] : categories) {
        // Commands about messages and the table of messages have the same title.
        const std::string anchor = IsNameListTitle(category) ? category + " Commands" : category;
        const std::string title = CategoryTitle(category);
        EmitIndexLink(page.index, anchor, title);
        EmitSectionHeading(page.commands, anchor, title);
        page.commands << "\n\n";
        for (const CAOSReferenceEntry* entry : entries)
            EmitCommandEntry(page, *entry);
    }
}

std::string Generate(void (*arrange)(Page& page), const CAOSReference& reference, const CAOSSyntax& syntax,
                     const ValueDecodeInfo& values, GameVersion version)
{
    Page page;
    page.entries = CollectAllEntries(reference, syntax);
    page.isCommand = [&page](const std::string& name) {
        return std::ranges::binary_search(page.entries, name, {}, &CAOSReferenceEntry::name);
    };
    arrange(page);

    const std::string title = HtmlEscape(std::string("CAOS Documentation - ") + GameVersionDisplayName(version));
    std::ostringstream out;
    out << "<html><head>\n" << kStyle << "<title>" << title << "</title></head>\n<body><h1>" << title << "</h1>\n";
    out << page.index.str() << "<p>\n";
    EmitReferenceTableNav(out, values, version);
    out << page.commands.str();
    EmitReferenceTables(out, values, version);
    out << "<p>" << page.entries.size() << " documented commands\n</body></html>\n";
    return out.str();
}

} // namespace

namespace CAOSGuideGenerator {

std::string GenerateAlphabetical(const CAOSReference& reference, const CAOSSyntax& syntax,
                                 const ValueDecodeInfo& values, GameVersion version)
{
    return Generate(ArrangeByName, reference, syntax, values, version);
}

std::string GenerateCategorical(const CAOSReference& reference, const CAOSSyntax& syntax, const ValueDecodeInfo& values,
                                GameVersion version)
{
    return Generate(ArrangeByCategory, reference, syntax, values, version);
}

} // namespace CAOSGuideGenerator
