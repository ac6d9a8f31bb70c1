#pragma once

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "caos/ClassifierNames.h"
#include "connection/AsyncGameExecutor.h"
#include "connection/GameConnection.h"
#include "ui/IAppFrame.h"

#include <functional>
#include <utility>
#include <vector>

/// A main window without a window: it has the central objects and remembers what it was told. It holds only the
/// panels that a test gives it; for all others it answers as a window does that has none.
class FakeAppFrame : public IAppFrame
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
    std::function<void()> onConnection; ///< called for each of them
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
    void ShowReferenceWindow(const std::string&) override {}
    void RefreshReferenceIfOpen() override {}
    void ShowValueReference(const ValueDecodeInfo::TableRef&, std::optional<int>) override {}
    void ShowScriptSearchWindow() override {}
    void ShowFindReferencesWindow(int, int, int, FindReferencesTab) override {}
    void ShowDiffWindow(const wxString&, const wxString&, const wxString&, const wxString&) override {}
    void ScriptoriumNavigateToClassifier(int, int, int, int) override {}
    void OpenLiveScriptAsync(int, int, int, int, int) override {}
    void OpenFile(const wxString& path) override { openedFiles.push_back(path); }
    void NoteFileSaved(const wxString& path) override { savedFiles.push_back(path); }
    bool ConfirmOverwrite(const wxString&) override { return true; }
    CobEditorPanel* CreateNewCobEditor(const wxString&) override { return nullptr; }
    CobEditorPanel* GetActiveCobEditor() override { return nullptr; }
    int GetCobEditorCount() const override { return 0; }
    CobEditorPanel* GetCobEditorAt(int) const override { return nullptr; }
    CobEditorPanel* ActivateCobEditorByPath(const wxString&) override { return nullptr; }
    void RemoveCobEditor(CobEditorPanel*) override {}
    CaosEditorPanel* OpenCobScript(CobEditorPanel*, const CobScriptId&, const wxString&, const wxString&) override
    {
        return nullptr;
    }
    AgentEditorPanel* CreateNewAgentEditor(const wxString&) override { return nullptr; }
    AgentEditorPanel* GetActiveAgentEditor() override { return nullptr; }
    int GetAgentEditorCount() const override { return 0; }
    AgentEditorPanel* GetAgentEditorAt(int) const override { return nullptr; }
    AgentEditorPanel* ActivateAgentEditorByPath(const wxString&) override { return nullptr; }
    void RemoveAgentEditor(AgentEditorPanel*) override {}
    CaosEditorPanel* OpenAgentScript(AgentEditorPanel*, const AgentScriptId&, const wxString&, const wxString&) override
    {
        return nullptr;
    }
    CaosEditorPanel* OpenAgentCatalogue(AgentEditorPanel*, int, const wxString&, const wxString&) override
    {
        return nullptr;
    }
    wxFrame* GetFrame() override { return frame; }
    void ScriptoriumFetch() override {}
    void ScriptoriumDelete() override {}
    void ScriptoriumRefresh() override { ++scriptoriumRefreshes; }
    void ScriptoriumExpandAll() override {}
    void ScriptoriumCollapseAll() override {}
    void ScriptoriumWriteToFile() override {}
    void ScriptoriumLoadFromFile() override {}
    void ScriptoriumLoadFromBootstrapDir() override {}
    bool IsScriptoriumOffline() const override { return scriptoriumSource != ScriptSourceKind::Game; }
    bool IsScriptoriumBootstrap() const override { return scriptoriumSource == ScriptSourceKind::BootstrapFolder; }
    bool IsScriptoriumVisible() const override { return false; }
    ScriptSourceKind GetScriptoriumSourceKind() const override { return scriptoriumSource; }
    void ToggleScriptorium() override {}
    bool SaveBootstrapScriptFromEditor(CaosEditorPanel*, wxString&) override { return false; }
    bool SaveNewBootstrapScriptFromEditor(CaosEditorPanel*) override { return false; }
    ScriptoriumPanel* GetScriptoriumPanel() override { return nullptr; }
    ScriptoriumPanel* EnsureScriptoriumPanel() override { return nullptr; }
    void InvalidateSearchCaches() override {}
    void ShowNavigationWindow() override {}
    void ToggleNavigation() override {}
    bool IsNavigationVisible() const override { return false; }
    void RefreshNavigation() override {}
    NavigationPanel* GetNavigationPanel() override { return navigation; }
    void ShowVariablesWindow() override {}
    void ToggleVariables() override {}
    bool IsVariablesVisible() const override { return false; }
    void RefreshVariables() override {}
    VariablesPanel* GetVariablesPanel() override { return nullptr; }
    CommandLineSession* GetCommandLineSession() override { return nullptr; }
    void ShowCommandLine() override {}
    void HideCommandLine() override {}
    void ToggleCommandLine() override {}
    bool IsCommandLineVisible() const override { return false; }
    CommandLinePanel* GetCommandLinePanel() override { return nullptr; }
    void SendToCommandLine(const wxString& text) override { commandLineTexts.push_back(text); }
    void ShowSnippetManager(SnippetManagerRequest, const wxString&) override {}
    bool EnsureGameConnection() override { return false; }
    void ShowDebugMonitor() override {}
    void ToggleDebugMonitor() override {}
    bool IsDebugMonitorVisible() const override { return false; }
    void ShowAgentInspector() override {}
    void ToggleAgentInspector() override {}
    bool IsAgentInspectorVisible() const override { return false; }
    ShaderPanel* CreateNewShaderEditor() override { return nullptr; }
    void RemoveShaderEditor(ShaderPanel*) override {}
    int GetShaderEditorCount() const override { return 0; }
    ShaderPanel* GetShaderEditorAt(int) const override { return nullptr; }
    ShaderPanel* ActivateShaderEditorByPath(const wxString&) override { return nullptr; }
    PatchEditorPanel* CreateNewPatchEditor(const wxString&) override { return nullptr; }
    PatchEditorPanel* GetActivePatchEditor() override { return nullptr; }
    void RemovePatchEditor(PatchEditorPanel*) override {}
    int GetPatchEditorCount() const override { return 0; }
    PatchEditorPanel* GetPatchEditorAt(int) const override { return nullptr; }
    PatchEditorPanel* ActivatePatchEditorByPath(const wxString&) override { return nullptr; }
    void ActivatePatchEditor(PatchEditorPanel*) override {}
    void CreateWatchWindow(int, int, int, int) override {}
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
        if (onConnection)
            onConnection();
    }
    void RedetectGame() override { ++detections; }
    void ReLexAllEditors() override { ++relexes; }
    void ReindentAllEditors() override {}
};
