#pragma once

#include <filesystem>
#include <vector>

/// Where this program was installed to.
namespace Installation {

/// The running program's file, however it was started.
std::filesystem::path ProgramFile();

/// The folder of that file.
std::filesystem::path ProgramFolder();

/// The folder above bin/ and share/; "/usr/local" when the program doesn't lie in a bin/.
std::filesystem::path Prefix();

/// The folders that may hold the files that come with the program, in the order in which to look.
std::vector<std::filesystem::path> DataPlaces();

} // namespace Installation
