#include "core/Installation.h"

namespace Installation {

std::filesystem::path ProgramFile()
{
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

std::filesystem::path ProgramFolder()
{
    return ProgramFile().parent_path();
}

std::filesystem::path Prefix()
{
    const std::filesystem::path folder = ProgramFolder();
    return folder.filename() == "bin" ? folder.parent_path() : "/usr/local";
}

std::vector<std::filesystem::path> DataPlaces()
{
    return {ProgramFolder(), Prefix() / "share/Velk", "/usr/share/Velk"};
}

} // namespace Installation
