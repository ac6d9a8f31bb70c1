#include "cobeditor/RequiredFileSearch.h"

#include "connection/GameConnection.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "formats/CobEdit.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

std::string_view LastPart(std::string_view name)
{
    return name.substr(name.find_last_of("/\\") + 1);
}

bool IsSoundFile(const std::string& name)
{
    return DecodeGameText(name).Lower().EndsWith(".wav");
}

/// Objects usually lie in a folder of the game or in one below it. Empty when there is no such file.
fs::path FindBeside(const fs::path& document, const std::string& name)
{
    const std::optional<fs::path> inside = FileUtil::InsideFolder(DecodeGameText(name));
    if (!inside || document.empty())
        return {};
    const fs::path folder = document.parent_path();
    const fs::path kind = IsSoundFile(name) ? "Sounds" : "Images";
    for (const fs::path& place : {folder, folder / kind, folder / ".." / kind, folder / "../.." / kind}) {
        const fs::path path = (place / *inside).lexically_normal();
        std::error_code ignored;
        if (fs::is_regular_file(path, ignored))
            return path;
    }
    return {};
}

fs::path FindInGame(const GameConnection& game, const std::string& name)
{
    fs::path path;
    const GameResourceDir folder = IsSoundFile(name) ? GameResourceDir::Sounds : GameResourceDir::Images;
    if (!IsNewerGame(game.GetGameVersion()))
        game.ResolveGameResourceFile(name, folder, path);
    return path;
}

} // namespace

std::optional<FoundFile> FindRequiredFile(const CobDocument& document, const CobRequiredFile& required,
                                          const wxString& documentPath, const GameConnection& game)
{
    const auto embedded = std::ranges::find_if(document.embeddedFiles, [&](const CobEmbeddedFile& file) {
        return IsSameCobFile(LastPart(file.name), LastPart(required.name));
    });
    if (embedded != document.embeddedFiles.end())
        return FoundFile{embedded->data, {}};

    fs::path path = FindBeside(FileUtil::ToNativePath(documentPath), required.name);
    if (path.empty())
        path = FindInGame(game, required.name);
    FoundFile found{{}, FileUtil::FromNativePath(path)};
    wxString ignored;
    if (path.empty() || !FileUtil::ReadFile(found.path, found.data, ignored))
        return std::nullopt;
    return found;
}
