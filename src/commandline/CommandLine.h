#pragma once

#include "commandline/GlobalHotkey.h"
#include "toolkit/CallbackGuard.h"
#include "ui/WindowFollower.h"
#include "ui/WindowParts.h"

#include <wx/weakref.h>

#include <memory>

class CommandLineOverlay;
class CommandLineSession;
class IAppFrame;
class SnippetManagerFrame;
struct Preferences;
enum class SnippetManagerRequest : int;

/// Talking to the running game line by line: the command line in its pane and over the game, and its snippets.
class CommandLine : public Capability, public WindowFollower
{
public:
    explicit CommandLine(IAppFrame& frame);
    ~CommandLine() override;

    void ApplyTheme(const ThemeColors&) override {}
    void OnGameChanged() override;
    void OnConnected() override { OnGameChanged(); } // The connected game may be another one than before.

private:
    /// Made when it is first asked for, as the window has no game before that.
    CommandLineSession& GetSession();
    CommandLineOverlay& GetOverlay();

    void AddPopup();
    bool IsOverlayShown() const;
    void ToggleOverlay();
    /// Shows the overlay, or hides it if the user is working in it.
    void OnHotkey();
    /// Claims the global hotkey that the settings name. When that fails, a message box says why if `interactive`,
    /// otherwise the error pane.
    void ApplyGlobalHotkey(bool interactive);
    void ApplySettings(const Preferences& before);
    void ShowSnippetManager(SnippetManagerRequest request, const wxString& text);

    IAppFrame& m_frame;
    std::unique_ptr<CommandLineSession> m_session;
    wxWeakRef<CommandLineOverlay> m_overlay; ///< made when it is first shown, like the next one
    wxWeakRef<SnippetManagerFrame> m_snippets;
    bool m_isManagerFromOverlay = false; ///< The user asked for the snippet manager there, and goes on there.
    GlobalHotkey m_hotkey;
    CallbackGuard m_guard;
};
