#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// A sound Creatures 3 script of at least the given size, made of the tests' sample scripts.
inline std::string LargeScript(std::size_t size = 2U << 20)
{
    std::string samples;
    const std::filesystem::path folder = std::filesystem::path(VELK_SOURCE_DIR) / "tests/caos/scripts/c3";
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream file(entry.path(), std::ios::binary);
        samples.append(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    }
    std::string script;
    while (!samples.empty() && script.size() < size)
        script += samples;
    return script;
}
