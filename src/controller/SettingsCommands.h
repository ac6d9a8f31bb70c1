#pragma once

class IAppFrame;
struct Preferences;

/// Brings the window in line with changed settings.
class SettingsCommands
{
public:
    explicit SettingsCommands(IAppFrame& frame) : m_frame(frame) {}

    /// Applies what differs between the settings before a change and the current ones, and saves them.
    void Apply(const Preferences& before);

    void Zoom(int change);
    void ResetZoom();

    /// Follows the system's colours when the theme says so.
    void OnSystemColoursChanged();

private:
    void SetZoom(int level);
    void RebuildMenus();

    IAppFrame& m_frame;
    bool m_colourCheckPending = false;
};
