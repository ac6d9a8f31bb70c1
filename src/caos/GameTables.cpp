#include "caos/GameTables.h"

#include "core/DataDirectoryManager.h"
#include "core/FileUtil.h"

#include <utility>

namespace fs = std::filesystem;

fs::path FindGameTable(GameVersion game, const std::string& name)
{
    return FileUtil::ToNativePath(DataDirectoryManager::FindDataFile(game, name));
}

GameCommands LoadGameCommands(GameVersion game)
{
    const fs::path file = FindGameTable(game, "caos.syntax");
    const fs::path shipped =
        FileUtil::ToNativePath(DataDirectoryManager::FindBundledDataDirectory(GameFolderName(game))) / "caos.syntax";
    std::optional<CAOSSyntax> table = LoadCommandTable(game, file);
    const bool isEngineCopy = table && IsNewerGame(game) && file != shipped;
    if (!table)
        table = LoadCommandTable(game, shipped);

    GameCommands commands;
    if (table)
        commands.syntax = *std::move(table);
    if (isEngineCopy) // The engine's table has its own help.
        commands.reference.LoadFromSyntax(commands.syntax);
    else
        commands.reference.Load(FindGameTable(game, "caos.reference"), commands.syntax);
    return commands;
}

std::optional<CAOSSyntax> LoadCommandTable(GameVersion game, const fs::path& file)
{
    CAOSSyntax syntax;
    if (!syntax.Load(file))
        return std::nullopt;
    if (IsNewerGame(game))
        syntax.LoadTickBehavior(FindGameTable(game, "tick_behavior.txt"));
    return syntax;
}
