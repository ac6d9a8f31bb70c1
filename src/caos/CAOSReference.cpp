#include "caos/CAOSReference.h"

#include "caos/DataText.h"
#include "caos/ScriptLines.h"
#include "core/TextUtil.h"

#include <algorithm>

namespace {

/// A description that keeps a word out of the reference.
constexpr std::string_view kHidden = "X";

std::string SyntaxLine(const CAOSCommandInfo& info)
{
    if (info.paramTypes.empty())
        return ToUpper(info.name);
    return ToUpper(info.name) + " " + (info.paramText.empty() ? info.paramTypes : info.paramText);
}

/// Fills in what only the command table knows: kind, category, timing, and the value of the same name.
void CompleteFromTable(CAOSReferenceEntry& entry, const CAOSCommandInfo& info, const CAOSSyntax& syntax)
{
    entry.paramTypes = info.paramTypes;
    entry.category = info.category;
    entry.tickBehavior = info.tickBehavior;
    entry.ceOnly = info.ceOnly;
    entry.plainDescription = CAOSReference::CleanHelpMarkup(info.description);
    entry.typeText = TokenTypeToString(info.type);

    const CAOSCommandInfo* value = syntax.FindValueInfo(info.name);
    if (!value || value->type == info.type || value->description.empty() || value->description == kHidden)
        return;
    entry.altSyntax = SyntaxLine(*value);
    entry.altDescription = value->description;
    entry.altTypeText = TokenTypeToString(value->type);
    entry.altParamTypes = value->paramTypes;
    entry.ceOnly = entry.ceOnly || value->ceOnly;
}

/// The name in a line such as "[new: simp]", or nothing when the line is none.
std::optional<std::string> HeaderName(std::string_view line)
{
    const std::size_t end = line.find(']');
    if (line.size() < 3 || line[0] != '[' || end == std::string_view::npos || !Trim(line.substr(end + 1)).empty())
        return std::nullopt;
    return ToLower(line.substr(1, end - 1));
}

/// Takes the line that gives a command's parameters.
bool ReadSyntaxLine(std::string_view line, std::string& syntax)
{
    constexpr std::string_view kKeyword = "syntax:";
    if (line.size() < kKeyword.size() + 2 || !EqualsNoCase(line.substr(0, kKeyword.size()), kKeyword))
        return false;
    line.remove_prefix(kKeyword.size());
    syntax = line.substr(line[0] == ' ' ? 1 : 0);
    return true;
}

/// Collects the entries of a "caos.reference" line by line.
class ReferenceReader
{
public:
    void AddLine(std::string_view line)
    {
        if (line.starts_with('#'))
            return;
        if (const std::optional<std::string> name = HeaderName(line)) {
            Finish();
            m_entry.name = *name;
            return;
        }
        if (m_entry.name.empty() || (m_entry.syntax.empty() && ReadSyntaxLine(line, m_entry.syntax)))
            return;
        if (!m_entry.description.empty())
            m_entry.description += '\n';
        m_entry.description += line;
    }

    std::map<std::string, CAOSReferenceEntry, std::less<>> TakeEntries()
    {
        Finish();
        return std::move(m_entries);
    }

private:
    void Finish()
    {
        std::string& description = m_entry.description;
        description.erase(description.find_last_not_of("\n\r ") + 1);
        if (!m_entry.name.empty())
            m_entries.insert_or_assign(m_entry.name, m_entry);
        m_entry = {};
    }

    std::map<std::string, CAOSReferenceEntry, std::less<>> m_entries;
    CAOSReferenceEntry m_entry;
};

/// The word that describes a whole row of numbered variables: va00 for va17.
std::optional<std::string> FirstOfVariables(std::string_view name)
{
    const std::string_view letters = name.substr(0, 2);
    if (name.size() != 4 || !IsDigit(name[2]) || !IsDigit(name[3]) ||
        (letters != "va" && letters != "ov" && letters != "mv"))
        return std::nullopt;
    return std::string(letters) + "00";
}

} // namespace

void CAOSReference::LoadFromSyntax(const CAOSSyntax& syntax)
{
    EntryMap entries;
    for (const std::string& name : syntax.AllNames()) {
        const CAOSCommandInfo* info = syntax.FindCommand(name);
        if (!info || info->description == kHidden)
            continue;
        CAOSReferenceEntry& entry = entries[name];
        entry.name = name;
        entry.syntax = SyntaxLine(*info);
        entry.description = info->description;
        CompleteFromTable(entry, *info, syntax);
    }
    BuildSortedList(std::move(entries));
}

void CAOSReference::Load(const std::filesystem::path& path, const CAOSSyntax& syntax)
{
    if (const std::optional<std::string> text = ReadDataText(path))
        LoadText(*text, syntax);
    else
        LoadFromSyntax(syntax);
}

void CAOSReference::LoadText(std::string_view text, const CAOSSyntax& syntax)
{
    ReferenceReader reader;
    for (const std::string_view line : SplitLines(text))
        reader.AddLine(line);
    EntryMap entries = reader.TakeEntries();
    for (auto& [name, entry] : entries) {
        if (const CAOSCommandInfo* info = syntax.FindCommand(name))
            CompleteFromTable(entry, *info, syntax);
    }
    BuildSortedList(std::move(entries));
}

void CAOSReference::BuildSortedList(EntryMap&& entries)
{
    m_entries.clear();
    m_entries.reserve(entries.size());
    for (auto& [name, entry] : entries)
        m_entries.push_back(std::move(entry));
}

const CAOSReferenceEntry* CAOSReference::Find(std::string_view name) const
{
    const std::string wanted = ToLower(name);
    const auto entry = std::ranges::lower_bound(m_entries, wanted, {}, &CAOSReferenceEntry::name);
    if (entry != m_entries.end() && entry->name == wanted)
        return &*entry;
    const std::optional<std::string> first = FirstOfVariables(wanted);
    return first && *first != wanted ? Find(*first) : nullptr;
}
