#pragma once

#include "caos/CAOSReference.h"
#include "caos/CAOSSyntax.h"
#include "caos/ClassifierNames.h"
#include "controller/AppController.h"
#include "ui/BareAppFrame.h"
#include "ui/CallbackGuard.h"

#include <memory>
#include <vector>

class DocumentPanel;
class OutputPanel;
enum class GameNews;
struct Preferences;

/// What both main windows share: what is known about the current game, the controller, and every operation of
/// `IAppFrame` that isn't a matter of layout.
///
/// A main window derives from its toolkit frame first and from this second. It hosts documents and panes through the
/// functions below and leaves the rest to this class.
class MainWindow : public BareAppFrame
{
public:
    explicit MainWindow(Preferences& preferences);
    ~MainWindow() override;

    /// Calls a function once the window has stored the settings and is about to go.
    void CallWhenClosed(std::function<void()> onClosed) { m_onClosed = std::move(onClosed); }

    std::vector<DocumentPanel*> GetDocuments() const override;
    CaosEditorPanel* CreateNewEditor(const wxString& title, bool select) override;
    CaosEditorPanel* CreateEditorWithContent(const wxString& title, const wxString& text, int family, int genus,
                                             int species, int event, bool select) override;
    void RemoveEditor(CaosEditorPanel* editor) override;
    CaosEditorPanel* GetActiveEditor() override;
    int GetEditorCount() const override;
    CaosEditorPanel* GetEditorAt(int index) const override;
    CaosEditorPanel* ActivateEditorByClassifier(int family, int genus, int species, int event, ScriptSourceKind kind,
                                                bool activate) override;
    CaosEditorPanel* ActivateEditorByPath(const wxString& path) override;
    void ActivateEditor(CaosEditorPanel* editor) override;

    void AppendError(const wxString& text) override;
    void AppendErrorLine(const wxString& text, int editorNumber, int line) override;
    void ShowErrorWindow() override;
    void AppendOutput(const wxString& text) override;
    void ShowOutputWindow() override;
    void ClearErrors() override;
    void ClearOutput() override;
    void NavigateToEditorLine(int editorNumber, int line) override;

    void SetStatusLine(int line, int column) override;
    void SetStatusFile(const wxString& text) override;
    void SetStatusConnection(const wxString& text) override;

    GameConnection& GetConnection() override;
    AsyncGameExecutor& GetAsyncExecutor() override;
    CAOSSyntax& GetSyntax() override { return m_syntax; }
    ClassifierNames& GetClassifierNames() override { return m_classifierNames; }
    CAOSReference& GetReference() override { return m_reference; }
    ValueDecodeInfo& GetValueDecodeInfo() override { return m_valueDecodeInfo; }

    void OpenFile(const wxString& path) override;
    void NoteFileSaved(const wxString& path) override;
    bool ConfirmOverwrite(const wxString& path) override;

    void ShowNavigationWindow() override;
    void ToggleNavigation() override;
    bool IsNavigationVisible() const override;
    void RefreshNavigation() override;
    NavigationPanel* GetNavigationPanel() override { return m_navigation; }

    void WhenConnected(std::function<void()> then) override;
    bool EnsureGameConnection() override;

    void OnEditorTitleChanged(CaosEditorPanel* editor, const wxString& title) override;
    int GetTotalWindowCount() const override;
    wxString GetWindowTitleAt(int index) const override;
    int GetActiveWindowIndex() const override;
    void ActivateWindowAt(int index) override;

    void ApplyTheme() override;
    void ApplyZoom(int zoom) override;
    void ApplyEditorSettings() override;

    bool HasContextTagSupport() const override;
    bool IsCommunityEditionEngine() const override;
    GameVersion GetGameVersion() const override;
    void OnGameChanged(GameVersion version) override;
    void OnConnectionEstablished(GameVersion version) override;
    void RedetectGame() override;
    void ReLexAllEditors() override;
    void ReindentAllEditors() override;

protected:
    /// \name How a layout hosts documents
    /// @{
    virtual wxWindow* GetDocumentParent() = 0;
    /// Shows a new document behind the others; in front of them with `select`.
    virtual void AddDocument(DocumentPanel& document, bool select) = 0;
    /// Takes a document out and destroys it. Then calls `OnActiveDocumentChanged`.
    virtual void CloseDocument(DocumentPanel& document) = 0;
    /// The document at a place of the window list; null where there is none.
    virtual DocumentPanel* GetDocumentAt(int index) const = 0;
    virtual void SelectDocument(DocumentPanel& document) = 0;
    virtual void SetDocumentCaption(DocumentPanel& document, const wxString& caption) = 0;
    /// @}

    /// \name How a layout hosts panes. They come up without taking the focus.
    /// @{
    virtual OutputPanel& GetErrorPanel() = 0;
    virtual OutputPanel& GetOutputPanel() = 0;
    virtual void ShowPane(wxWindow* pane, bool show) = 0;
    virtual bool IsPaneShown(wxWindow* pane) const = 0;
    /// @}

    /// Colours what belongs to the layout itself.
    virtual void ApplyLayoutTheme(const ThemeColors& colours) = 0;

    /// Fills the window once its menu bar, tool bar and status bar can be made, and loads the game's data.
    void CreateBars(bool multiWindow);
    /// The last step of a main window's constructor.
    void Start();
    /// Asks for unsaved documents, then stores the settings. False when the user wants to stay.
    bool PrepareToClose(bool canRefuse);
    /// The first step of a main window's destructor: whatever is still on its way must not come back.
    void Stop();

    /// Brings status bar, panes and window list in line with the document in front.
    void OnActiveDocumentChanged();
    void RefreshWindowMenu();
    /// Runs an action once the current event is done, if the document is still open then.
    void Later(DocumentPanel& document, std::function<void()> action);
    /// Gives the focus to the editor's text, if the editor is the active one.
    void FocusEditor(CaosEditorPanel* editor);
    /// Whether the keyboard goes to the active editor.
    bool IsFocusInActiveEditor();

    /// Says that the window goes.
    void ReportClosed();

    Preferences& m_preferences;
    NavigationPanel* m_navigation = nullptr; ///< made by the layout, as all panes are

private:
    std::vector<CaosEditorPanel*> GetEditors() const;
    bool Holds(const DocumentPanel* document) const;
    void OnGameNews(GameNews news);
    void SetStatusField(int field, const wxString& text);

    CAOSSyntax m_syntax;
    CAOSReference m_reference;
    ClassifierNames m_classifierNames;
    ValueDecodeInfo m_valueDecodeInfo;
    int m_editorCounter = 0; ///< the number of the next script editor
    std::function<void()> m_onClosed;
    CallbackGuard m_guard;

protected:
    AppController m_controller; ///< last: its windows and callbacks use all of the above
};
