#include "caos/ClassifierNames.h"

#include "caos/CatalogueParser.h"
#include "caos/DataText.h"
#include "core/TextUtil.h"

#include <algorithm>
#include <optional>
#include <span>

namespace {

struct EventName
{
    int event;
    const char* name;
};

constexpr EventName kNewerEvents[] = {
    {0, "Deactivate"},
    {1, "Activate 1"},
    {2, "Activate 2"},
    {3, "Hit"},
    {4, "Pickup"},
    {5, "Drop"},
    {6, "Collision"},
    {7, "Bump"},
    {8, "Impact"},
    {9, "Timer"},
    {10, "Constructor"},
    {12, "Eat"},
    {13, "Start Hold Hands"},
    {14, "Stop Hold Hands"},
    {16, "Quiescent on Agents"},
    {17, "Activate 1 on Agents"},
    {18, "Activate 2 on Agents"},
    {19, "Deactivate on Agents"},
    {20, "Approach on Agents"},
    {21, "Retreat on Agents"},
    {22, "Pickup on Agents"},
    {23, "Drop on Agents"},
    {24, "Need on Agents"},
    {25, "Rest on Agents"},
    {26, "West on Agents"},
    {27, "East on Agents"},
    {28, "Eat on Agents"},
    {29, "Hit on Agents"},
    {32, "Quiescent on Creatures"},
    {33, "Activate 1 on Creatures"},
    {34, "Activate 2 on Creatures"},
    {35, "Deactivate on Creatures"},
    {36, "Approach on Creatures"},
    {37, "Retreat on Creatures"},
    {38, "Pickup on Creatures"},
    {39, "Drop on Creatures"},
    {40, "Need on Creatures"},
    {41, "Rest on Creatures"},
    {42, "West on Creatures"},
    {43, "East on Creatures"},
    {44, "Eat on Creatures"},
    {45, "Hit on Creatures"},
    {64, "Flinch"},
    {65, "Lay Egg"},
    {66, "Sneeze"},
    {67, "Cough"},
    {68, "Shiver"},
    {69, "Sleep"},
    {70, "Fainting"},
    {72, "Die"},
    {73, "Raw Key Down"},
    {74, "Raw Key Up"},
    {75, "Raw Mouse Move"},
    {76, "Raw Mouse Down"},
    {77, "Raw Mouse Up"},
    {78, "Raw Mouse Wheel"},
    {79, "Raw Translated Char"},
    {92, "UI Mouse Down"},
    {101, "Pointer Activate 1"},
    {102, "Pointer Activate 2"},
    {103, "Pointer Deactivate"},
    {104, "Pointer Pickup"},
    {105, "Pointer Drop"},
    {110, "Pointer Port Select"},
    {111, "Pointer Port Connect"},
    {112, "Pointer Port Disconnect"},
    {113, "Pointer Port Cancel"},
    {114, "Pointer Port Error"},
    {116, "Pointer Clicked Background"},
    {117, "Pointer Action Dispatch"},
    {118, "Connection Break"},
    {120, "Selected Creature Changed"},
    {121, "Vehicle Pickup"},
    {122, "Vehicle Drop"},
    {123, "Window Resized"},
    {124, "Got Carried Agent"},
    {125, "Lost Carried Agent"},
    {126, "Make Speech Bubble"},
    {127, "Life Event"},
    {128, "World Loaded"},
    {129, "Metaroom Changed"},
    {135, "Net Online"},
    {136, "Net Offline"},
    {137, "User Online"},
    {138, "User Offline"},
    {150, "Navigation Valid IT"},
    {151, "Navigation Outside Room"},
    {152, "Navigation Neighbour"},
    {153, "Navigation Link"},
    {154, "Navigation Current Best"},
    {160, "Ageing Callback"},
    {200, "Mate"},
    {255, "Agent Exception"},
};

constexpr EventName kOlderEvents[] = {
    {0, "Deactivate"},       {1, "Activate 1"},
    {2, "Activate 2"},       {3, "Hit"},
    {4, "Pickup"},           {5, "Drop"},
    {6, "Collision"},        {7, "Enter Scope"},
    {8, "Leave Scope"},      {9, "Timer"},
    {16, "Quiescent"},       {17, "Extra Act1"},
    {18, "Extra Act2"},      {19, "Extra Deac"},
    {20, "Extra Seek"},      {21, "Extra Avoid"},
    {22, "Extra Pickup"},    {23, "Extra Drop"},
    {24, "Extra Need"},      {25, "Extra Rest"},
    {26, "Extra West"},      {27, "Extra East"},
    {32, "Intro Quiescent"}, {33, "Intro Act1"},
    {34, "Intro Act2"},      {35, "Intro Deac"},
    {36, "Intro Seek"},      {37, "Intro Avoid"},
    {38, "Intro Pickup"},    {39, "Intro Drop"},
    {40, "Intro Need"},      {41, "Intro Rest"},
    {42, "Intro West"},      {43, "Intro East"},
    {50, "Pointer Act1"},    {51, "Pointer Act2"},
    {52, "Pointer Deac"},    {53, "Pointer Pickup"},
    {54, "Pointer Drop"},    {64, "Involuntary 0"},
    {65, "Involuntary 1"},   {66, "Involuntary 2"},
    {67, "Involuntary 3"},   {68, "Involuntary 4"},
    {69, "Involuntary 5"},   {70, "Involuntary 6"},
    {71, "Involuntary 7"},   {72, "Die"},
};

constexpr EventName kEventsSinceCreatures2[] = {
    {10, "Push Left"},         {11, "Push Right"},         {12, "Eat"},
    {55, "Pointer Slap Left"}, {56, "Pointer Slap Right"}, {57, "Pointer Start Wait"},
    {58, "Pointer End Wait"},  {200, "Donate Sperm"},      {255, "Exception"},
};

std::string FindEventName(std::span<const EventName> names, int event)
{
    const auto found = std::ranges::find(names, event, &EventName::event);
    return found == names.end() ? std::string() : found->name;
}

template<typename Names>
std::string FindName(const Names& names, const typename Names::key_type& key)
{
    const auto found = names.find(key);
    return found == names.end() ? std::string() : found->second;
}

/// The file name of a catalogue, such as "Norn-en-GB.catalogue", in its parts.
struct LocalisedName
{
    std::string fileName;
    std::string baseName;
    std::string language;
    std::string region;
    std::string extension;
};

/// Cuts the text before the first separator off the rest, which loses the separator.
std::string TakeUntil(std::string& rest, char separator)
{
    const std::size_t end = rest.find(separator);
    std::string part = rest.substr(0, end);
    rest = end == std::string::npos ? std::string() : rest.substr(end + 1);
    return part;
}

LocalisedName SplitName(const std::string& fileName)
{
    LocalisedName name;
    name.fileName = fileName;
    name.extension = fileName.substr(fileName.find('.'));
    std::string rest = fileName.substr(0, fileName.find('.'));
    name.baseName = TakeUntil(rest, '-');
    name.language = TakeUntil(rest, '-');
    name.region = rest;
    return name;
}

/// How little a language suits: plain English is best, then a file without a language.
int LanguageRank(const LocalisedName& name)
{
    if (name.language == "en" && name.region.empty())
        return 0;
    if (name.language.empty() && name.region.empty())
        return 1;
    if (name.language == "EN")
        return name.region.empty() ? 2 : 3;
    return 4;
}

std::vector<std::string> ListCatalogues(const std::filesystem::path& directory)
{
    constexpr std::string_view kExtension = ".catalogue";
    std::vector<std::string> names;
    std::error_code failure;
    const std::filesystem::directory_iterator end;
    for (std::filesystem::directory_iterator entry(directory, failure); !failure && entry != end;
         entry.increment(failure)) {
        std::error_code unreadable;
        const std::string name = entry->path().filename().string();
        if (name.size() > kExtension.size() && ToLower(name).ends_with(kExtension) &&
            entry->is_regular_file(unreadable))
            names.push_back(name);
    }
    return names;
}

/// The catalogues of a folder in the order in which they count, each in one language only.
std::vector<std::string> ChooseCatalogues(const std::filesystem::path& directory)
{
    std::map<std::pair<std::string, std::string>, LocalisedName> best;
    for (const std::string& fileName : ListCatalogues(directory)) {
        const LocalisedName name = SplitName(fileName);
        const auto [chosen, isFirst] = best.try_emplace({name.baseName, name.extension}, name);
        if (!isFirst && LanguageRank(name) < LanguageRank(chosen->second))
            chosen->second = name;
    }
    std::vector<std::string> names;
    for (const auto& [key, name] : best)
        names.push_back(name.fileName);
    std::ranges::sort(names);
    return names;
}

} // namespace

void ClassifierNames::Reset(GameVersion version)
{
    gameVersion = version;
    familyNames.clear();
    genusNames.clear();
    speciesNames.clear();
}

void ClassifierNames::ParseFile(const std::filesystem::path& path)
{
    if (const std::optional<std::string> text = ReadDataText(path))
        ParseText(*text);
}

void ClassifierNames::ParseText(std::string_view text)
{
    for (std::string_view line : DataLines(text)) {
        std::string_view fields[4];
        std::size_t count = 0;
        for (; count < 4 && !line.empty(); ++count) {
            const std::size_t end = line.find('|');
            fields[count] = line.substr(0, end);
            line = end == std::string_view::npos ? std::string_view() : line.substr(end + 1);
        }
        if (count < 4)
            continue;

        const auto& [familyText, genusText, speciesText, name] = fields;
        const std::optional<int> family = LeadingInt(familyText);
        const std::optional<int> genus = LeadingInt(genusText);
        const std::optional<int> species = LeadingInt(speciesText);
        if (!family || (!genus && !genusText.empty()))
            continue;
        if (!genus)
            familyNames[*family] = name;
        else if (speciesText.empty())
            genusNames[{*family, *genus}] = name;
        else if (species)
            speciesNames[{*family, *genus, *species}] = name;
    }
}

void ClassifierNames::LoadFromCatalogueDirectories(const std::vector<std::filesystem::path>& directories,
                                                   CategoryNames* categoryNames)
{
    for (const std::filesystem::path& directory : directories) {
        for (const std::string& name : ChooseCatalogues(directory))
            CatalogueParser::ParseFile(directory / name, speciesNames, categoryNames);
    }
}

std::string ClassifierNames::GetFamilyName(int family) const
{
    return FindName(familyNames, family);
}

std::string ClassifierNames::GetGenusName(int family, int genus) const
{
    return FindName(genusNames, {family, genus});
}

std::string ClassifierNames::GetSpeciesName(int family, int genus, int species) const
{
    return FindName(speciesNames, {family, genus, species});
}

std::string ClassifierNames::GetEventName(int event) const
{
    if (IsNewerGame(gameVersion))
        return FindEventName(kNewerEvents, event);
    const std::string name = FindEventName(kOlderEvents, event);
    return name.empty() && gameVersion == GameVersion::Creatures2 ? FindEventName(kEventsSinceCreatures2, event) : name;
}

std::vector<ClassifierNameMatch> ClassifierNames::FindByName(std::string_view query) const
{
    std::vector<ClassifierNameMatch> matches;
    if (query.empty())
        return matches;
    const std::string wanted = ToLower(query);
    const auto add = [&](int family, int genus, int species, const std::string& name) {
        if (ToLower(name).find(wanted) != std::string::npos)
            matches.push_back({family, genus, species, name});
    };
    for (const auto& [family, name] : familyNames)
        add(family, -1, -1, name);
    for (const auto& [key, name] : genusNames)
        add(key.first, key.second, -1, name);
    for (const auto& [key, name] : speciesNames)
        add(std::get<0>(key), std::get<1>(key), std::get<2>(key), name);
    return matches;
}
