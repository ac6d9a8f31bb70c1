#pragma once

#include "commandline/CommandLineSession.h"
#include "ui/Services.h"
#include "ui/ToolWindow.h"

class SnippetPage;
class wxNotebook;

/// Where the user writes, renames and deletes snippets and substitutions. Closing it hides it.
class SnippetManagerFrame : public ToolWindow, private CommandLineObserver
{
public:
    explicit SnippetManagerFrame(CommandLineSession& session);
    ~SnippetManagerFrame() override;

    /// Comes up with what is asked for. The text is for a new entry.
    void Open(SnippetManagerRequest request, const wxString& text);

    void ApplyTheme(const ThemeColors& colours) override;
    void ApplyZoom(int zoom) override;
    void ApplyEditorSettings() override;
    void OnConnected() override { OnStoreChanged(); } // The game may have brought its own command table.
    bool MayClose() override;
    void OnSuddenEnd() override;

private:
    void OnTranscriptAppended(const TranscriptEntry&) override {}
    void OnTranscriptCleared() override {}
    void OnStoreChanged() override;

    CommandLineSession& m_session;
    wxNotebook* m_notebook;
    SnippetPage* m_snippets;
    SnippetPage* m_substitutions;
};
