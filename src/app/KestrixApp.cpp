#include "app/KestrixApp.h"

#include "ui/Appearance.h"
#include "core/CrashHandler.h"
#include "core/DataDirectoryManager.h"
#include "core/ProjectInfo.h"
#include "core/UserDirs.h"

#include <wx/frame.h>
#include <wx/image.h>

KestrixApp::KestrixApp() : m_preferences("Ctrl+`")
{
    Preferences::SetCurrent(&m_preferences);
}

KestrixApp::~KestrixApp()
{
    Preferences::SetCurrent(nullptr);
}

bool KestrixApp::OnInit()
{
    CrashHandler::Initialize(ProjectInfo::kTitle, ProjectInfo::kVersion);
    if (!wxApp::OnInit())
        return false;
    SetAppName(ProjectInfo::kName);
    UserDirs::MigrateLegacyLocations();

    wxInitAllImageHandlers();
    Appearance::UseProgramIcons();
    m_preferences.Load();
    DataDirectoryManager::CleanupShippedFiles(UserDirs::Data());
    Appearance::Apply(m_preferences.theme);

    auto* window = new wxFrame(nullptr, wxID_ANY, ProjectInfo::kTitle, wxDefaultPosition,
                               wxSize(m_preferences.windowWidth, m_preferences.windowHeight));
    window->Show();
    return true;
}
