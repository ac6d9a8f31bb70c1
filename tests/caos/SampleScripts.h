#pragma once

#include "caos/CAOSSyntax.h"
#include "core/GameVersion.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

/// The command table that the program is installed with.
inline CAOSSyntax InstalledSyntax(GameVersion game)
{
    CAOSSyntax syntax;
    syntax.Load(std::filesystem::path(VELK_SOURCE_DIR) / "data" / GameFolderName(game) / "caos.syntax");
    return syntax;
}

/// The same for Creatures 3, read only once.
inline const CAOSSyntax& Creatures3Syntax()
{
    static const CAOSSyntax syntax = InstalledSyntax(GameVersion::Creatures3);
    return syntax;
}

/// Sound scripts that between them use most of a game's language.
inline std::vector<std::string> SampleScripts(GameVersion game)
{
    std::vector<std::string> scripts;
    const auto folder = std::filesystem::path(VELK_SOURCE_DIR) / "tests/caos/scripts" / GameFolderName(game);
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        std::ifstream file(entry.path(), std::ios::binary);
        scripts.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    }
    return scripts;
}
