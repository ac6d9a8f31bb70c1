#include "formats/AgentTables.h"

#include "core/TextUtil.h"

#include <algorithm>

namespace {

struct KindEntry
{
    PrayFormat::ChunkType type;
    const char* label;
    bool isForSeaMonkeys;
};

/// By the number of the kind.
constexpr KindEntry kKinds[] = {
    {{'A', 'G', 'N', 'T'}, "AGNT (Creatures 3)", false},
    {{'D', 'S', 'A', 'G'}, "DSAG (Docking Station)", false},
    {{'C', 'V', 'A', 'G'}, "CVAG (Creatures Village)", false},
    {{'L', 'I', 'V', 'E'}, "LIVE (Sea-Monkeys creature)", true},
    {{'M', 'A', 'C', 'H'}, "MACH (Sea-Monkeys machine)", true},
    {{'M', 'O', 'N', 'K'}, "MONK (Sea-Monkeys monkey)", true},
    {{'H', 'A', 'N', 'D'}, "HAND (Sea-Monkeys hand)", true},
    {{'E', 'G', 'G', 'S'}, "EGGS (Egg Layer)", false},
};
static_assert(std::size(kKinds) == static_cast<std::size_t>(AgentBlockKind::Count), "A kind has no row yet");

constexpr AgentBlockKind kClassic[] = {AgentBlockKind::Dsag, AgentBlockKind::Agnt, AgentBlockKind::Cvag};
constexpr AgentBlockKind kSeaMonkeys[] = {AgentBlockKind::Live, AgentBlockKind::Mach, AgentBlockKind::Monk,
                                          AgentBlockKind::Hand};

const KindEntry& GetEntry(AgentBlockKind kind)
{
    return kKinds[static_cast<std::size_t>(kind)];
}

template<typename Table>
bool Names(const Table& tags, std::string_view name)
{
    return std::ranges::any_of(tags, [name](const auto& entry) { return name == entry.name; });
}

} // namespace

const PrayFormat::ChunkType& AgentKindType(AgentBlockKind kind)
{
    return GetEntry(kind).type;
}

const char* AgentKindLabel(AgentBlockKind kind)
{
    return GetEntry(kind).label;
}

bool AgentBlockKindFromTag(const PrayFormat::ChunkType& type, AgentBlockKind& kind)
{
    const auto* found = std::ranges::find(kKinds, type, &KindEntry::type);
    if (found == std::end(kKinds))
        return false;
    kind = static_cast<AgentBlockKind>(found - kKinds);
    return true;
}

bool IsSeaMonkeysKind(AgentBlockKind kind)
{
    return GetEntry(kind).isForSeaMonkeys;
}

std::span<const AgentBlockKind> InterchangeableKinds(AgentBlockKind kind)
{
    if (IsSeaMonkeysKind(kind))
        return kSeaMonkeys;
    return kClassic;
}

const char* DescriptionLanguageName(int language)
{
    const auto number = static_cast<std::size_t>(language);
    return number < std::size(kDescriptionLanguages) ? kDescriptionLanguages[number].name : "Unknown";
}

const DependencyCategory* FindDependencyCategory(std::uint32_t number)
{
    const auto* found = std::ranges::find(kDependencyCategories, number, &DependencyCategory::number);
    return found == std::end(kDependencyCategories) ? nullptr : found;
}

const char* DependencyCategoryName(std::uint32_t number)
{
    const DependencyCategory* category = FindDependencyCategory(number);
    return category ? category->name : "Invalid";
}

std::uint32_t GuessCategoryFromExtension(const wxString& extension)
{
    constexpr std::uint32_t kImages = 2;
    if (extension.Contains(" "))
        return kImages;
    const std::string word = ToLower((" " + extension + " ").utf8_string());
    const auto* found = std::ranges::find_if(
        kDependencyCategories, [&](const auto& category) { return category.extensions.find(word) != word.npos; });
    return found == std::end(kDependencyCategories) ? kImages : found->number;
}

std::string NumberedTag(const char* prefix, int n)
{
    return std::string(prefix) + ' ' + std::to_string(n);
}

bool IsReservedIntTag(AgentBlockKind kind, std::string_view name)
{
    if (name == Tags::AgentType || name == Tags::DependencyCount)
        return true;
    return kind != AgentBlockKind::Eggs && (name == Tags::ScriptCount || Names(kNumberTags, name));
}

bool IsReservedStringTag(AgentBlockKind kind, std::string_view name)
{
    if (kind == AgentBlockKind::Eggs)
        return Names(kEggTags, name);
    return name == Tags::RemoveScript || Names(kTextTags, name) ||
           std::ranges::any_of(kDescriptionLanguages, [name](const auto& language) { return name == language.tag; });
}
