#pragma once

#include "ui/CallbackGuard.h"

class EngineMenu;
class IAppFrame;
struct Preferences;

/// Brings the window in line with changed settings.
class SettingsCommands
{
public:
    SettingsCommands(IAppFrame& frame, EngineMenu& engines);

    /// Saves the settings and applies what differs between those before a change and the current ones.
    void Apply(const Preferences& before);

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
    bool m_appliedDark = false;
    bool m_colourCheckPending = false;
    CallbackGuard m_guard;
};
