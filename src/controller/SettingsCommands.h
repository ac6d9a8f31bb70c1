#pragma once

#include "toolkit/CallbackGuard.h"

class EngineMenu;
class FileChangeWatcher;
class IAppFrame;
struct Preferences;

/// Lets the user change the settings, and brings the window in line with them.
class SettingsCommands
{
public:
    SettingsCommands(IAppFrame& frame, EngineMenu& engines, FileChangeWatcher& fileWatcher);

    void OnPreferences();

    /// Saves the settings and applies what differs between those before a change and the current ones.
    /// Colours that were reset count as changed.
    void Apply(const Preferences& before, bool wereColoursReset = false);

    void Zoom(int change);
    void ResetZoom();

    /// Follows the desktop between light and dark when the theme says so.
    void OnSystemColoursChanged();

    /// Takes note of the colours that the window was given.
    void OnThemeApplied();

private:
    void SetZoom(int level);
    void RebuildMenus();
    void CheckSystemColours();

    IAppFrame& m_frame;
    EngineMenu& m_engines;
    FileChangeWatcher& m_fileWatcher;
    bool m_appliedDark = false;
    bool m_colourCheckPending = false;
    CallbackGuard m_guard;
};
