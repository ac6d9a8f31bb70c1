#pragma once

#include "commandline/CommandLineSession.h"
#include "ui/Pane.h"

#include <functional>

/// The command line as its hosts show it: what was typed and answered, the input, and the snippets beside them.
class CommandLinePanel : public Pane, private CommandLineObserver
{
public:
    CommandLinePanel(wxWindow* parent, IAppFrame& frame);
    ~CommandLinePanel() override;

    /// \name What the host does for the panel. Both may be empty.
    /// @{
    /// The user has typed that the command line should go.
    std::function<void()> onExit;
    /// Escape in an empty input.
    std::function<void()> onEscapeWhenEmpty;
    /// @}

    /// Gives the keyboard to the input, also while the host is just coming up.
    void FocusInput();
    /// Puts a text into the input at the caret, without sending it.
    void PutInInput(const wxString& text);

    void ApplyTheme(const ThemeColors& colours) override;
    void ApplyZoom(int zoom) override;
    void ApplyEditorSettings() override;
    void OnGameChanged() override;

private:
    void OnTranscriptAppended(const TranscriptEntry& entry) override;
    void OnTranscriptCleared() override;
    void OnStoreChanged() override;

    CommandLineSession& m_session;
};
