#include "controller/GameData.h"

#include "caos/ClassifierNames.h"
#include "caos/GameTables.h"
#include "connection/GameConnection.h"
#include "core/DataDirectoryManager.h"
#include "core/FileUtil.h"
#include "ui/IAppFrame.h"

#include <functional>
#include <optional>
#include <utility>
#include <vector>

namespace fs = std::filesystem;

void GameData::Load(GameVersion game, const fs::path& engineFolder)
{
    if (!IsNewerGame(game) || engineFolder.empty() || !LoadEngineSyntax(game, engineFolder))
        LoadOwnCommands(game);

    ClassifierNames& names = m_frame.GetClassifierNames();
    names.Reset(game);
    names.ParseFile(FindGameTable(game, "ClassifierNames.txt"));
    if (!engineFolder.empty())
        names.ParseFile(engineFolder / "ClassifierNames.txt");
    m_frame.GetValueDecodeInfo().Load(game, std::bind_front(FindGameTable, game));
}

bool GameData::LoadEngineSyntax(GameVersion game, const fs::path& engineFolder)
{
    std::optional<CAOSSyntax> syntax = LoadCommandTable(game, engineFolder / "caos.syntax");
    if (!syntax)
        return false;
    m_frame.GetSyntax() = *std::move(syntax);
    m_frame.GetReference().LoadFromSyntax(m_frame.GetSyntax());
    m_commandsGame = game;
    for (const char* name : {"caos.syntax", "caos.ce"})
        DataDirectoryManager::PersistOverride(game, name, FileUtil::FromNativePath(engineFolder / name));
    return true;
}

void GameData::LoadOwnCommands(GameVersion game)
{
    GameCommands commands = LoadGameCommands(game);
    const bool hasTable = commands.syntax.IsLoaded();
    if (!hasTable && m_commandsGame == game)
        return;
    m_frame.GetSyntax() = std::move(commands.syntax);
    m_frame.GetReference() = std::move(commands.reference);
    m_commandsGame = hasTable ? game : GameVersion::Unknown;
}

void GameData::LoadCatalogues()
{
    ClassifierNames::CategoryNames categories;
    const std::vector<fs::path> folders = GameConnection::ReadMachineDirectories("Catalogue Directory");
    if (!folders.empty())
        m_frame.GetClassifierNames().LoadFromCatalogueDirectories(folders, &categories);
    if (!categories.empty())
        m_frame.GetValueDecodeInfo().agentCategories = std::move(categories);
}
