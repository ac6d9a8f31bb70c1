#pragma once

#include "ui/IAppFrame.h"

/// Answers for every panel and tool window that a main window can do without, as a window does that has none. Whoever
/// adds one to a window overrides its answers there.
class BareAppFrame : public IAppFrame
{
public:
    // Tool windows

    void ShowReferenceWindow(const std::string&) override {}
    void RefreshReferenceIfOpen() override {}
    void ShowValueReference(const ValueDecodeInfo::TableRef&, std::optional<int>) override {}
    void ShowScriptSearchWindow() override {}
    void ShowFindReferencesWindow(int, int, int, FindReferencesTab) override {}
    void ShowDiffWindow(const wxString&, const wxString&, const wxString&, const wxString&) override {}
    void ScriptoriumNavigateToClassifier(int, int, int, int) override {}
    void OpenLiveScriptAsync(int, int, int, int, int) override {}

    // Object editors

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

    // Agent editors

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

    // Scriptorium

    void ScriptoriumFetch() override {}
    void ScriptoriumDelete() override {}
    void ScriptoriumRefresh() override {}
    void ScriptoriumExpandAll() override {}
    void ScriptoriumCollapseAll() override {}
    void ScriptoriumWriteToFile() override {}
    void ScriptoriumLoadFromFile() override {}
    void ScriptoriumLoadFromBootstrapDir() override {}
    bool IsScriptoriumOffline() const override { return false; }
    bool IsScriptoriumBootstrap() const override { return false; }
    bool IsScriptoriumVisible() const override { return false; }
    ScriptSourceKind GetScriptoriumSourceKind() const override { return ScriptSourceKind::Game; }
    void ToggleScriptorium() override {}
    bool SaveBootstrapScriptFromEditor(CaosEditorPanel*, wxString& error) override
    {
        error = "Bootstrap files can't be changed here.";
        return false;
    }
    bool SaveNewBootstrapScriptFromEditor(CaosEditorPanel*) override { return false; }
    ScriptoriumPanel* GetScriptoriumPanel() override { return nullptr; }
    ScriptoriumPanel* EnsureScriptoriumPanel() override { return nullptr; }
    void InvalidateSearchCaches() override {}

    // Outline and variables

    void ShowNavigationWindow() override {}
    void ToggleNavigation() override {}
    bool IsNavigationVisible() const override { return false; }
    void RefreshNavigation() override {}
    NavigationPanel* GetNavigationPanel() override { return nullptr; }
    void ShowVariablesWindow() override {}
    void ToggleVariables() override {}
    bool IsVariablesVisible() const override { return false; }
    void RefreshVariables() override {}
    VariablesPanel* GetVariablesPanel() override { return nullptr; }

    // Command line

    CommandLineSession* GetCommandLineSession() override { return nullptr; }
    void ShowCommandLine() override {}
    void HideCommandLine() override {}
    void ToggleCommandLine() override {}
    bool IsCommandLineVisible() const override { return false; }
    CommandLinePanel* GetCommandLinePanel() override { return nullptr; }
    void SendToCommandLine(const wxString&) override {}
    void ShowSnippetManager(SnippetManagerRequest, const wxString&) override {}

    // Live views

    void ShowDebugMonitor() override {}
    void ToggleDebugMonitor() override {}
    bool IsDebugMonitorVisible() const override { return false; }
    void ShowAgentInspector() override {}
    void ToggleAgentInspector() override {}
    bool IsAgentInspectorVisible() const override { return false; }

    // Shader and patch editors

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

    // Watches

    void CreateWatchWindow(int, int, int, int) override {}
};
