#pragma once

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "caos/ClassifierNames.h"
#include "connection/AsyncGameExecutor.h"
#include "connection/GameConnection.h"
#include "ui/BareAppFrame.h"

#include <utility>
#include <vector>

/// A main window without a window: it has the central objects and remembers what it was told. It holds only the
/// panels that a test gives it; for all others it answers as a window does that has none.
class FakeAppFrame : public BareAppFrame
{
public:
    GameVersion game = GameVersion::Creatures3;
    GameConnection connection;
    AsyncGameExecutor executor;
    CAOSSyntax syntax;
    CAOSReference reference;
    ClassifierNames classifierNames;
    ValueDecodeInfo valueDecodeInfo;

    wxFrame* frame = nullptr;
    std::vector<CaosEditorPanel*> editors;
    CaosEditorPanel* activeEditor = nullptr;
    NavigationPanel* navigation = nullptr;
    ScriptSourceKind scriptoriumSource = ScriptSourceKind::Game;

    std::vector<wxString> errors;
    std::vector<std::pair<int, int>> errorLines; ///< editor number and line
    std::vector<wxString> outputs;
    wxString statusConnection;
    wxString statusFile;
    std::vector<wxString> savedFiles;
    std::vector<wxString> openedFiles;
    std::vector<wxString> commandLineTexts;
    std::vector<GameVersion> gameChanges;
    std::vector<GameVersion> connections;
    int scriptoriumRefreshes = 0;
    int detections = 0;
    int relexes = 0;

    std::vector<DocumentPanel*> GetDocuments() const override { return {}; }
    DocumentPanel* GetActiveDocument() const override { return nullptr; }
    CaosEditorPanel* CreateNewEditor(const wxString&, bool) override { return nullptr; }
    CaosEditorPanel* CreateEditorWithContent(const wxString&, const wxString&, int, int, int, int, bool) override
    {
        return nullptr;
    }
    void RemoveEditor(CaosEditorPanel*) override {}
    CaosEditorPanel* GetActiveEditor() override { return activeEditor; }
    int GetEditorCount() const override { return static_cast<int>(editors.size()); }
    CaosEditorPanel* GetEditorAt(int index) const override
    {
        return index >= 0 && index < GetEditorCount() ? editors[static_cast<std::size_t>(index)] : nullptr;
    }
    CaosEditorPanel* ActivateEditorByClassifier(int, int, int, int, ScriptSourceKind, bool) override { return nullptr; }
    CaosEditorPanel* ActivateEditorByPath(const wxString&) override { return nullptr; }
    void ActivateEditor(CaosEditorPanel*) override {}
    void AppendError(const wxString& text) override { errors.push_back(text); }
    void AppendErrorLine(const wxString& text, int editorNumber, int line) override
    {
        errors.push_back(text);
        errorLines.emplace_back(editorNumber, line);
    }
    void ShowErrorWindow() override {}
    void AppendOutput(const wxString& text) override { outputs.push_back(text); }
    void ShowOutputWindow() override {}
    void ClearErrors() override
    {
        errors.clear();
        errorLines.clear();
    }
    void ClearOutput() override { outputs.clear(); }
    void NavigateToEditorLine(int, int) override {}
    void SetStatusLine(int, int) override {}
    void SetStatusFile(const wxString& text) override { statusFile = text; }
    void SetStatusConnection(const wxString& text) override { statusConnection = text; }
    GameConnection& GetConnection() override { return connection; }
    AsyncGameExecutor& GetAsyncExecutor() override { return executor; }
    CAOSSyntax& GetSyntax() override { return syntax; }
    ClassifierNames& GetClassifierNames() override { return classifierNames; }
    CAOSReference& GetReference() override { return reference; }
    ValueDecodeInfo& GetValueDecodeInfo() override { return valueDecodeInfo; }
    void OpenFile(const wxString& path) override { openedFiles.push_back(path); }
    void NoteFileSaved(const wxString& path) override { savedFiles.push_back(path); }
    bool ConfirmOverwrite(const wxString&) override { return true; }
    wxFrame* GetFrame() override { return frame; }
    void ScriptoriumRefresh() override { ++scriptoriumRefreshes; }
    bool IsScriptoriumOffline() const override { return scriptoriumSource != ScriptSourceKind::Game; }
    bool IsScriptoriumBootstrap() const override { return scriptoriumSource == ScriptSourceKind::BootstrapFolder; }
    ScriptSourceKind GetScriptoriumSourceKind() const override { return scriptoriumSource; }
    NavigationPanel* GetNavigationPanel() override { return navigation; }
    void SendToCommandLine(const wxString& text) override { commandLineTexts.push_back(text); }
    void WhenConnected(std::function<void()>) override {}
    bool EnsureGameConnection() override { return false; }
    void OnEditorTitleChanged(CaosEditorPanel*, const wxString&) override {}
    int GetTotalWindowCount() const override { return 0; }
    wxString GetWindowTitleAt(int) const override { return {}; }
    int GetActiveWindowIndex() const override { return -1; }
    void ActivateWindowAt(int) override {}
    void ApplyTheme() override {}
    void ApplyZoom(int) override {}
    void ApplyEditorSettings() override {}
    bool HasContextTagSupport() const override { return false; }
    bool IsCommunityEditionEngine() const override { return false; }
    GameVersion GetGameVersion() const override { return game; }
    void OnGameChanged(GameVersion version) override
    {
        game = version;
        gameChanges.push_back(version);
    }
    void OnConnectionEstablished(GameVersion version) override
    {
        game = version;
        connections.push_back(version);
    }
    void RedetectGame() override { ++detections; }
    void ReLexAllEditors() override { ++relexes; }
    void ReindentAllEditors() override {}
};
