#pragma once

class DocumentPanel;
struct ThemeColors;

/// What documents, panes, tool windows and capabilities that derive from this hear from the main window. Each
/// answers to what concerns it.
class WindowFollower
{
public:
    virtual ~WindowFollower() = default;

    virtual void ApplyTheme(const ThemeColors& colours) = 0;
    /// Shows text larger or smaller, without changing the setting.
    virtual void ApplyZoom(int) {}
    /// The settings of editors have changed: fonts, tabs, colours of scripts.
    virtual void ApplyEditorSettings() {}

    /// The window is about to go. Asks about what isn't saved, and is false when the user wants to stay. Documents are
    /// asked in their own way.
    virtual bool MayClose() { return true; }
    /// The system is ending the program. What isn't saved is copied now. Documents do that by themselves.
    virtual void OnSuddenEnd() {}

    /// Another document is in front, or none.
    virtual void OnActiveDocumentChanged(DocumentPanel*) {}

    /// Another game was chosen. What belongs to the old one is void.
    virtual void OnGameChanged() {}
    /// A connection to the window's game stands. It may not be the same game as before.
    virtual void OnConnected() {}
};
