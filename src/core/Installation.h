#pragma once

#include <filesystem>

/// Where this program was installed to.
namespace Installation {

/// The folder of the running program's file.
std::filesystem::path ProgramFolder();

/// The folder above bin/ and share/; "/usr/local" when the program doesn't lie in a bin/.
std::filesystem::path Prefix();

} // namespace Installation
