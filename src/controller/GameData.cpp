#include "controller/GameData.h"

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "caos/ClassifierNames.h"
#include "connection/GameConnection.h"
#include "core/DataDirectoryManager.h"
#include "core/FileUtil.h"
#include "ui/IAppFrame.h"

#include <utility>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr const char* kSyntaxFile = "caos.syntax";

/// The user's own file, else the one that came with the program.
fs::path FindFile(GameVersion game, const std::string& name)
{
    return FileUtil::ToNativePath(DataDirectoryManager::FindDataFile(game, name));
}

fs::path FindShippedFile(GameVersion game, const char* name)
{
    return FileUtil::ToNativePath(DataDirectoryManager::FindBundledDataDirectory(GameFolderName(game))) / name;
}

} // namespace

void GameData::Load(GameVersion game, const fs::path& engineFolder)
{
    if (!IsNewerGame(game) || engineFolder.empty() || !LoadEngineSyntax(game, engineFolder))
        LoadOwnSyntax(game);

    ClassifierNames& names = m_frame.GetClassifierNames();
    names.Reset(game);
    names.ParseFile(FindFile(game, "ClassifierNames.txt"));
    if (!engineFolder.empty())
        names.ParseFile(engineFolder / "ClassifierNames.txt");
    m_frame.GetValueDecodeInfo().Load(game, [game](const std::string& name) { return FindFile(game, name); });
    m_frame.GetServices().RefreshReferenceIfOpen();
}

bool GameData::LoadEngineSyntax(GameVersion game, const fs::path& engineFolder)
{
    if (!LoadSyntax(game, engineFolder / kSyntaxFile))
        return false;
    m_frame.GetReference().LoadFromSyntax(m_frame.GetSyntax());
    for (const char* name : {kSyntaxFile, "caos.ce"})
        DataDirectoryManager::PersistOverride(game, name, FileUtil::FromNativePath(engineFolder / name));
    return true;
}

void GameData::LoadOwnSyntax(GameVersion game)
{
    const fs::path shipped = FindShippedFile(game, kSyntaxFile);
    const fs::path file = FindFile(game, kSyntaxFile);
    const bool isEngineCopy = IsNewerGame(game) && file != shipped;
    if (isEngineCopy && LoadSyntax(game, file)) {
        m_frame.GetReference().LoadFromSyntax(m_frame.GetSyntax());
        return;
    }
    if (!LoadSyntax(game, file) && !LoadSyntax(game, shipped)) {
        if (m_syntaxGame == game)
            return;
        m_frame.GetSyntax().Clear();
        m_syntaxGame = GameVersion::Unknown;
    }
    m_frame.GetReference().Load(FindFile(game, "caos.reference"), m_frame.GetSyntax());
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

bool GameData::LoadSyntax(GameVersion game, const fs::path& file)
{
    CAOSSyntax syntax;
    if (!syntax.Load(file))
        return false;
    if (IsNewerGame(game))
        syntax.LoadTickBehavior(FindFile(game, "tick_behavior.txt"));
    m_frame.GetSyntax() = std::move(syntax);
    m_syntaxGame = game;
    return true;
}
