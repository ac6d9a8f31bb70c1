#pragma once

#include "core/GameVersion.h"

#include <wx/string.h>

#include <memory>

class ContainerOpener;
class DocumentOpener;
class DocumentReloader;
class DocumentSaver;
class EditCommands;
class EngineMenu;
class FileChangeWatcher;
class FindReplace;
class GameSession;
class IAppFrame;
class InjectToast;
class ScriptInjector;
class SettingsCommands;
class wxEvtHandler;
struct ThemeColors;

/// Carries out the commands of the menus and the tool bar.
///
/// This is the front desk: it owns one small class for each concern, which adds its rows to the command table and does
/// what they say. The main window owns the controller and reaches the concerns through the getters; everything else
/// goes through `IAppFrame`.
class AppController
{
public:
    explicit AppController(IAppFrame& frame);
    ~AppController();

    /// Binds the window's commands, and the events that several concerns follow.
    void BindCommonEvents(wxEvtHandler& handler);

    GameSession& Game() { return *m_game; }
    const GameSession& Game() const { return *m_game; }
    ScriptInjector& Injector() { return *m_injector; }
    DocumentOpener& Opener() { return *m_opener; }
    DocumentSaver& Saver() { return *m_saver; }
    DocumentReloader& Reloader() { return *m_reloader; }
    FileChangeWatcher& FileWatcher() { return *m_fileWatcher; }

    /// Shows a short message that fades, at the top right of the window.
    void ShowInjectToast(const wxString& text);

    /// Watches the files of open documents for changes by other programs, if the settings say so.
    void ApplyFileWatcherPreference();

    /// Colours the tool windows that the controller owns.
    void ApplyThemeToSharedWindows(const ThemeColors& colours);

private:
    void AddOwnCommands();

    IAppFrame& m_frame;
    std::unique_ptr<GameSession> m_game;
    std::unique_ptr<EngineMenu> m_engines;
    std::unique_ptr<InjectToast> m_toast;
    std::unique_ptr<DocumentOpener> m_opener;
    std::unique_ptr<ContainerOpener> m_containerOpener;
    std::unique_ptr<DocumentSaver> m_saver;
    std::unique_ptr<DocumentReloader> m_reloader;
    std::unique_ptr<FileChangeWatcher> m_fileWatcher;
    std::unique_ptr<ScriptInjector> m_injector;
    std::unique_ptr<FindReplace> m_finder;
    std::unique_ptr<EditCommands> m_editing;
    std::unique_ptr<SettingsCommands> m_settings;
};
