#pragma once

#include "app/MainWindow.h"

#include <wx/aui/aui.h>
#include <wx/frame.h>

/// The main window with tabs: documents in a notebook, with docked panes around it.
class IDEFrame : public wxFrame, public MainWindow
{
public:
    explicit IDEFrame(Preferences& preferences);
    ~IDEFrame() override;

    wxFrame* GetFrame() override { return this; }

    /// Closes all documents but one and its owner, from the last tab on, until the user wants to keep one.
    void CloseOthers(const DocumentPanel& kept);

protected:
    wxWindow* GetDocumentParent() override { return m_notebook; }
    void AddDocument(DocumentPanel& document, bool select) override;
    void CloseDocument(DocumentPanel& document) override;
    DocumentPanel* GetDocumentAt(int page) const override;
    DocumentPanel* GetActiveDocument() const override;
    void SelectDocument(DocumentPanel& document) override;
    void SetDocumentCaption(DocumentPanel& document, const wxString& caption) override;

    OutputPanel& GetErrorPanel() override { return *m_errors; }
    OutputPanel& GetOutputPanel() override { return *m_output; }
    void ShowPane(wxWindow* pane, bool show) override;
    bool IsPaneShown(wxWindow* pane) const override;
    void ApplyLayoutTheme(const ThemeColors& colours) override;

private:
    void CreatePanes();
    void RestoreLayout();
    void AddLayoutCommands();
    /// Docks a pane, and lets a command of the View menu show and hide it.
    void AddPane(wxWindow* pane, const wxAuiPaneInfo& place, int command);
    void SelectNextTab(int step);
    /// Gives the keyboard to another pane that is shown. The documents count as one.
    void FocusNextPane(int step);
    /// Gives the keyboard to the document in front, or to the empty place of the documents.
    void FocusDocuments();
    void OnTabsPainted(wxPaintEvent& event);
    void ScrollToActiveTab();

    void OnClose(wxCloseEvent& event);
    void OnPageClose(wxAuiNotebookEvent& event);
    void OnPageChanged(wxAuiNotebookEvent& event);
    void OnTabRightUp(wxAuiNotebookEvent& event);

    void ShowTabMenu(DocumentPanel& clicked);
    /// Asks to save, then closes the document. False when the user wants to keep it.
    bool CloseAfterAsking(DocumentPanel& document);

    wxAuiManager m_layout;
    wxAuiNotebook* m_notebook = nullptr;
    OutputPanel* m_errors = nullptr;
    OutputPanel* m_output = nullptr;
    std::vector<wxWindow*> m_panes;                     ///< all but the notebook
    std::pair<int, const DocumentPanel*> m_paintedTabs; ///< how wide they were, and the one in front
    bool m_isAsking = false;                            ///< whether to save a document that is to be closed
    bool m_isRemovingPage = false;                      ///< the notebook then reports changes that don't last
};
