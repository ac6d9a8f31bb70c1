#pragma once

#include "agenteditor/AgentPage.h"
#include "editor/DocumentTabs.h"
#include "editor/ScriptOwner.h"
#include "ui/DocumentAutosave.h"
#include "ui/DocumentPanel.h"

class AgentCommands;
class AgentPages;
class AgentTree;
class wxButton;

/// The editor of an agent file: a tree of all that is in it beside a page about the selected item. Scripts and
/// catalogues are edited in tabs of their own.
///
/// What the menus and buttons do to the items of the document is in `AgentCommands`.
class AgentEditorPanel : public DocumentPanel, public ScriptOwner, public AgentPageHost
{
public:
    /// The number tells the agent editors of one window apart.
    AgentEditorPanel(wxWindow* parent, IAppFrame& frame, int number);
    ~AgentEditorPanel() override;

    AgentCommands& Commands() { return *m_commands; }
    AgentTree& Tree() { return *m_tree; }
    AgentPages& Pages() { return *m_pages; }
    DocumentTabs<AgentItem>& Tabs() { return m_tabs; }

    /// The editor of a shader pack that the document holds; null when there is none.
    DocumentPanel* FindShaderEditor(int file) const;

    /// Saves under this name, or one with another extension if the agents need that. False, with an error to show, when
    /// that fails; the error is empty when the user has cancelled.
    bool SaveTo(wxString path, wxString& error);

    // DocumentPanel

    const DocumentKind& GetKind() const override;
    wxString GetCaption() const override;
    wxString GetWindowTitle() const override;
    wxString GetFilePath() const override { return m_path; }
    bool Load(const wxString& path, wxString& error) override;
    bool Recover(const AutoRecovery::RecoveryInfo& copy, wxString& error) override;
    bool Save(SaveFailure& failure) override;
    void SaveAs() override;
    bool Reload(wxString& error) override;
    bool IsModified() const override;
    void SetModified(bool modified) override;
    bool NeedsSaving() const override;
    std::optional<AutoRecovery::Content> GetRecoveryContent() override;
    bool PromptSaveIfModified() override;
    void CloseDependentEditors() override { CloseTabs(); }
    bool IsOwnerOf(const DocumentPanel& document) const override { return m_tabs.Has(document); }
    void OnActivated() override;
    void OnRemoved() override { m_tabs.CloseAll(); }
    void FocusContent() override;
    void ApplyTheme(const ThemeColors& colours) override;
    void ApplyEditorSettings() override;

    // ScriptOwner

    bool TakeScript(CaosEditorPanel& editor, const wxString& text, wxString& error) override;
    void OnScriptEdited() override;
    void NotifyDependentClosed(CaosEditorPanel& editor) override;
    wxString GetOwnerPath() const override { return m_path; }

    // AgentPageHost

    IAppFrame& GetFrame() override { return m_frame; }
    AgentDocument& GetDocument() override { return m_document; }
    void OnEdited() override;
    void RefreshLabels() override;
    void RebuildTree(const AgentItem& selection) override;
    void Select(const AgentItem& item) override;
    void OpenItem(const AgentItem& item) override;
    const CaosEditorPanel* FindTab(const AgentItem& item) const override { return m_tabs.Find(item); }
    int CountTabs() const override { return static_cast<int>(m_tabs.GetCount()); }
    std::optional<AgentDocument> CopyWithOpenTexts(wxString& error) const override;
    void CloseTabs() override;

private:
    wxSizer* MakeTopButtons(wxWindow* parent);
    wxSizer* MakeBottomButtons(wxWindow* parent);
    void BindTree();

    /// Shows the page of the selected item, and which buttons it has.
    void ShowSelection();
    void ShowSource();
    void RefreshButtons();
    /// Shows a whole new content.
    void ShowDocument(AgentDocument&& document);
    /// Makes the window one for a game that has such agents.
    void ChooseGame();
    void OpenInTab(const AgentItem& item);
    void OpenShader(int file);
    /// Names a shader pack of just this document, for its editor.
    wxString ShaderSourceId(const std::string& name) const;
    wxString MakeTabTitle(const AgentItem& item) const;
    /// Puts the texts of all open tabs into a copy of the document. False, with an error to show, when one can't be
    /// stored; the copy lacks just that one.
    bool PutOpenTextsInto(AgentDocument& copy, wxString& error) const;

    /// Asks for a file and saves there. False when the user cancels, or saving fails and was reported.
    bool AskAndSave();
    bool SaveOrReport(const wxString& path);

    IAppFrame& m_frame;
    const int m_number;
    wxString m_path; ///< empty until the document is saved
    AgentDocument m_document;
    DocumentTabs<AgentItem> m_tabs;
    AgentTree* m_tree = nullptr;
    AgentPages* m_pages = nullptr;
    wxButton* m_removeButton = nullptr;
    wxButton* m_refreshButton = nullptr;
    std::unique_ptr<AgentCommands> m_commands;
    DocumentAutosave m_autosave; ///< the last member: when it goes, it may write a copy of all the others
};
