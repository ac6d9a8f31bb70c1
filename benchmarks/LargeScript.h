#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <utility>

/// A valid Creatures 3 script of at least the given size, made of the tests' sample scripts. Their install and
/// remove sections become others, as a script can have one of each only.
inline std::string LargeScript(std::size_t size = 2U << 20)
{
    std::string samples;
    const std::filesystem::path folder = std::filesystem::path(VELK_SOURCE_DIR) / "tests/caos/scripts/c3";
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream file(entry.path(), std::ios::binary);
        std::string sample{std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
        for (const auto& [section, other] : {std::pair("\niscr", "\nscrp 4 0 0 18"), std::pair("\nrscr", "\n")}) {
            if (const std::size_t place = sample.find(section); place != std::string::npos)
                sample.replace(place, 5, other);
        }
        samples += sample + "\n";
    }
    std::string script;
    while (!samples.empty() && script.size() < size)
        script += samples;
    return script;
}
