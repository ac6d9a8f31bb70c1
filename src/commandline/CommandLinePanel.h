#pragma once

#include "commandline/CommandLineSession.h"
#include "ui/Pane.h"

#include <functional>

class CommandInput;
class SnippetList;
class TranscriptView;
class wxButton;
class wxSizer;
class wxSplitterWindow;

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

    /// Gives the keyboard to the input, even while the host is just coming up.
    void FocusInput();
    void SetFocus() override;
    /// Puts a text into the input at the caret, without sending it.
    void PutInInput(const wxString& text);

    void ApplyTheme(const ThemeColors& colours) override;
    void ApplyZoom(int zoom) override;
    void ApplyEditorSettings() override;
    void OnGameChanged() override;
    void OnConnected() override;

private:
    void OnTranscriptAppended(const TranscriptEntry& entry) override;
    void OnTranscriptCleared() override;
    void OnStoreChanged() override;

    wxSizer* MakeTopBar();
    wxSizer* MakeInputRow(wxWindow* parent);
    void OnToggleSidecar();
    void UpdateInputButtons();

    CommandLineSession& m_session;
    wxSplitterWindow* m_splitter;
    TranscriptView* m_transcriptView;
    CommandInput* m_input;
    SnippetList* m_sidecarPane;
    wxButton* m_sidecarToggle = nullptr;
    wxButton* m_clearInputButton = nullptr;
    wxButton* m_sendButton = nullptr;
};

/// \name The command line of a main window
/// @{
void ShowCommandLine(IAppFrame& frame);
void HideCommandLine(IAppFrame& frame);
/// @}
