#pragma once

#include "core/GameVersion.h"

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

/// One name that a search found. Genus and species are -1 where the name is that of a whole family or genus.
struct ClassifierNameMatch
{
    int family = 0;
    int genus = -1;
    int species = -1;
    std::string name;
};

/// Names for the numbers by which a game knows its agents and their events. Names are UTF-8; where there is none, the
/// answer is empty and the number has to do.
class ClassifierNames
{
public:
    using SpeciesNames = std::map<std::tuple<int, int, int>, std::string>;
    using CategoryNames = std::unordered_map<int, std::string>;

    GameVersion gameVersion = GameVersion::Unknown;
    std::map<int, std::string> familyNames;
    std::map<std::pair<int, int>, std::string> genusNames;
    SpeciesNames speciesNames;

    /// Forgets all names and takes the events of another game.
    void Reset(GameVersion version);

    /// Adds the names of a "ClassifierNames.txt", which replace earlier ones.
    void ParseFile(const std::filesystem::path& path);
    void ParseText(std::string_view text);

    /// Adds the agents that the engine's catalogues name, where there is no name yet. `categoryNames` receives the
    /// agent categories, by number.
    void LoadFromCatalogueDirectories(const std::vector<std::filesystem::path>& directories,
                                      CategoryNames* categoryNames = nullptr);

    std::string GetFamilyName(int family) const;
    std::string GetGenusName(int family, int genus) const;
    std::string GetSpeciesName(int family, int genus, int species) const;
    std::string GetEventName(int event) const;

    /// All names that contain the query in any case: families, then genera, then species, each in order.
    std::vector<ClassifierNameMatch> FindByName(std::string_view query) const;
};
