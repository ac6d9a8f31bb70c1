#pragma once

#include "caos/ValueDecodeInfo.h"
#include "core/GameVersion.h"

#include <wx/string.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

class wxFrame;

class AgentEditorPanel;
class AsyncGameExecutor;
class CAOSReference;
class CAOSSyntax;
class CaosEditorPanel;
class ClassifierNames;
class CobEditorPanel;
class CommandLinePanel;
class CommandLineSession;
class DocumentPanel;
class GameConnection;
class NavigationPanel;
class PatchEditorPanel;
class ScriptoriumPanel;
class ShaderPanel;
class VariablesPanel;
struct AgentScriptId;
struct CobScriptId;

/// Where the text of a script editor came from.
enum class ScriptSourceKind : int
{
    Game,            ///< the running game
    ScriptoriumFile, ///< a file that the scriptorium shows
    BootstrapFolder, ///< a file of the game's bootstrap folder
    OtherSource,     ///< a file, a script of a document, or nowhere
};

/// The page that the find-references window brings forward.
enum class FindReferencesTab : int
{
    ReferencesPage,
    ScriptsPage,
};

/// What the snippet manager is asked to do.
enum class SnippetManagerRequest : int
{
    ShowSnippets,
    ShowSubstitutions,
    NewSnippet,
    NewSubstitution,
};

/// The main window as everything else sees it: its documents, its panes and the objects that belong to one game.
///
/// Whatever it returns belongs to the window; nobody deletes it. Look-ups answer null when nothing matches, and
/// operations on a panel that the window doesn't hold do nothing. GUI thread only.
class IAppFrame
{
public:
    virtual ~IAppFrame() = default;

    /// Open documents of every kind, in the order of the window list.
    virtual std::vector<DocumentPanel*> GetDocuments() const = 0;
    virtual DocumentPanel* GetActiveDocument() const = 0;

    // Script editors. The indices of `GetEditorAt` may hold nulls: callers walk all of them and skip those.

    /// An empty title becomes "Untitled N". Without `select` the focus stays where it is.
    virtual CaosEditorPanel* CreateNewEditor(const wxString& title, bool select) = 0;
    /// A new editor with this text, unmodified. The classifier is -1 four times for none.
    virtual CaosEditorPanel* CreateEditorWithContent(const wxString& title, const wxString& text, int family, int genus,
                                                     int species, int event, bool select) = 0;
    /// Closes without asking.
    virtual void RemoveEditor(CaosEditorPanel* editor) = 0;
    virtual CaosEditorPanel* GetActiveEditor() = 0;
    virtual int GetEditorCount() const = 0;
    virtual CaosEditorPanel* GetEditorAt(int index) const = 0;
    virtual CaosEditorPanel* ActivateEditorByClassifier(int family, int genus, int species, int event,
                                                        ScriptSourceKind kind, bool activate) = 0;
    virtual CaosEditorPanel* ActivateEditorByPath(const wxString& path) = 0;
    virtual void ActivateEditor(CaosEditorPanel* editor) = 0;

    // Output panes. They come up without taking the focus.

    virtual void AppendError(const wxString& text) = 0;
    /// A double click on the text leads to the line (from 1) of the editor with that number.
    virtual void AppendErrorLine(const wxString& text, int editorNumber, int line) = 0;
    virtual void ShowErrorWindow() = 0;
    virtual void AppendOutput(const wxString& text) = 0;
    virtual void ShowOutputWindow() = 0;
    virtual void ClearErrors() = 0;
    virtual void ClearOutput() = 0;
    /// Goes to a line (from 1) of the editor with that number and flashes it.
    virtual void NavigateToEditorLine(int editorNumber, int line) = 0;

    // Status bar

    /// Takes the caret's line and column from 0.
    virtual void SetStatusLine(int line, int column) = 0;
    virtual void SetStatusFile(const wxString& text) = 0;
    virtual void SetStatusConnection(const wxString& text) = 0;

    // What belongs to the current game

    virtual GameConnection& GetConnection() = 0;
    virtual AsyncGameExecutor& GetAsyncExecutor() = 0;
    virtual CAOSSyntax& GetSyntax() = 0;
    virtual ClassifierNames& GetClassifierNames() = 0;
    virtual CAOSReference& GetReference() = 0;
    virtual ValueDecodeInfo& GetValueDecodeInfo() = 0;

    // Tool windows and files

    virtual void ShowReferenceWindow(const std::string& command) = 0;
    virtual void RefreshReferenceIfOpen() = 0;
    virtual void ShowValueReference(const ValueDecodeInfo::TableRef& table, std::optional<int> value) = 0;
    virtual void ShowScriptSearchWindow() = 0;
    virtual void ShowFindReferencesWindow(int family, int genus, int species, FindReferencesTab tab) = 0;
    virtual void ShowDiffWindow(const wxString& leftText, const wxString& leftName, const wxString& rightText,
                                const wxString& rightName) = 0;
    virtual void ScriptoriumNavigateToClassifier(int family, int genus, int species, int event) = 0;
    /// Shows the game's script at a line (from 0).
    virtual void OpenLiveScriptAsync(int family, int genus, int species, int event, int line) = 0;
    virtual void OpenFile(const wxString& path) = 0;
    /// Says that the program itself has just written a file, or is about to read it: its documents know what it holds.
    virtual void NoteFileSaved(const wxString& path) = 0;
    /// To be called before a document is saved over its file: when another program has changed that, the user decides.
    /// False when the document must not be saved now.
    virtual bool ConfirmOverwrite(const wxString& path) = 0;

    // Object (COB) editors

    virtual CobEditorPanel* CreateNewCobEditor(const wxString& title) = 0;
    virtual CobEditorPanel* GetActiveCobEditor() = 0;
    virtual int GetCobEditorCount() const = 0;
    virtual CobEditorPanel* GetCobEditorAt(int index) const = 0;
    virtual CobEditorPanel* ActivateCobEditorByPath(const wxString& path) = 0;
    virtual void RemoveCobEditor(CobEditorPanel* editor) = 0;
    /// A script editor that writes back into the object's document.
    virtual CaosEditorPanel* OpenCobScript(CobEditorPanel* owner, const CobScriptId& script, const wxString& title,
                                           const wxString& text) = 0;

    // Agent editors

    virtual AgentEditorPanel* CreateNewAgentEditor(const wxString& title) = 0;
    virtual AgentEditorPanel* GetActiveAgentEditor() = 0;
    virtual int GetAgentEditorCount() const = 0;
    virtual AgentEditorPanel* GetAgentEditorAt(int index) const = 0;
    virtual AgentEditorPanel* ActivateAgentEditorByPath(const wxString& path) = 0;
    virtual void RemoveAgentEditor(AgentEditorPanel* editor) = 0;
    virtual CaosEditorPanel* OpenAgentScript(AgentEditorPanel* owner, const AgentScriptId& script,
                                             const wxString& title, const wxString& text) = 0;
    /// An editor of plain text for a catalogue entry of the agent.
    virtual CaosEditorPanel* OpenAgentCatalogue(AgentEditorPanel* owner, int index, const wxString& title,
                                                const wxString& text) = 0;

    /// The window itself, as parent of dialogs and tool windows.
    virtual wxFrame* GetFrame() = 0;

    // Scriptorium

    virtual void ScriptoriumFetch() = 0;
    virtual void ScriptoriumDelete() = 0;
    virtual void ScriptoriumRefresh() = 0;
    virtual void ScriptoriumExpandAll() = 0;
    virtual void ScriptoriumCollapseAll() = 0;
    virtual void ScriptoriumWriteToFile() = 0;
    virtual void ScriptoriumLoadFromFile() = 0;
    virtual void ScriptoriumLoadFromBootstrapDir() = 0;
    /// Whether it shows files instead of the running game.
    virtual bool IsScriptoriumOffline() const = 0;
    virtual bool IsScriptoriumBootstrap() const = 0;
    virtual bool IsScriptoriumVisible() const = 0;
    virtual ScriptSourceKind GetScriptoriumSourceKind() const = 0;
    virtual void ToggleScriptorium() = 0;
    virtual bool SaveBootstrapScriptFromEditor(CaosEditorPanel* editor, wxString& error) = 0;
    virtual bool SaveNewBootstrapScriptFromEditor(CaosEditorPanel* editor) = 0;
    virtual ScriptoriumPanel* GetScriptoriumPanel() = 0;
    virtual ScriptoriumPanel* EnsureScriptoriumPanel() = 0;
    virtual void InvalidateSearchCaches() = 0;

    // Outline and variables

    virtual void ShowNavigationWindow() = 0;
    virtual void ToggleNavigation() = 0;
    virtual bool IsNavigationVisible() const = 0;
    virtual void RefreshNavigation() = 0;
    virtual NavigationPanel* GetNavigationPanel() = 0;
    virtual void ShowVariablesWindow() = 0;
    virtual void ToggleVariables() = 0;
    virtual bool IsVariablesVisible() const = 0;
    virtual void RefreshVariables() = 0;
    virtual VariablesPanel* GetVariablesPanel() = 0;

    // Command line

    virtual CommandLineSession* GetCommandLineSession() = 0;
    virtual void ShowCommandLine() = 0;
    virtual void HideCommandLine() = 0;
    virtual void ToggleCommandLine() = 0;
    virtual bool IsCommandLineVisible() const = 0;
    virtual CommandLinePanel* GetCommandLinePanel() = 0;
    /// Puts a text into the command line's input without sending it.
    virtual void SendToCommandLine(const wxString& text) = 0;
    virtual void ShowSnippetManager(SnippetManagerRequest request, const wxString& text) = 0;

    // Live views

    /// Goes on with `then` once the game is connected, which happens in the background. When it can't be, the user is
    /// told and nothing follows.
    virtual void WhenConnected(std::function<void()> then) = 0;
    /// The same while the window waits, for callers that can't go on later. Says nothing when the game can't be
    /// reached.
    virtual bool EnsureGameConnection() = 0;
    virtual void ShowDebugMonitor() = 0;
    virtual void ToggleDebugMonitor() = 0;
    virtual bool IsDebugMonitorVisible() const = 0;
    virtual void ShowAgentInspector() = 0;
    virtual void ToggleAgentInspector() = 0;
    virtual bool IsAgentInspectorVisible() const = 0;

    // Shader and patch editors

    virtual ShaderPanel* CreateNewShaderEditor() = 0;
    virtual void RemoveShaderEditor(ShaderPanel* editor) = 0;
    virtual int GetShaderEditorCount() const = 0;
    virtual ShaderPanel* GetShaderEditorAt(int index) const = 0;
    virtual ShaderPanel* ActivateShaderEditorByPath(const wxString& path) = 0;
    virtual PatchEditorPanel* CreateNewPatchEditor(const wxString& title) = 0;
    virtual PatchEditorPanel* GetActivePatchEditor() = 0;
    virtual void RemovePatchEditor(PatchEditorPanel* editor) = 0;
    virtual int GetPatchEditorCount() const = 0;
    virtual PatchEditorPanel* GetPatchEditorAt(int index) const = 0;
    virtual PatchEditorPanel* ActivatePatchEditorByPath(const wxString& path) = 0;
    virtual void ActivatePatchEditor(PatchEditorPanel* editor) = 0;

    // Watches and the window list

    /// Watches an agent by its unique id; -1 is a global watch, -2 whatever is under the pointer.
    virtual void CreateWatchWindow(int family, int genus, int species, int agent) = 0;
    virtual void OnEditorTitleChanged(CaosEditorPanel* editor, const wxString& title) = 0;
    virtual int GetTotalWindowCount() const = 0;
    virtual wxString GetWindowTitleAt(int index) const = 0;
    virtual int GetActiveWindowIndex() const = 0;
    virtual void ActivateWindowAt(int index) = 0;

    // Appearance

    virtual void ApplyTheme() = 0;
    virtual void ApplyZoom(int zoom) = 0;
    virtual void ApplyEditorSettings() = 0;

    // The game

    virtual bool HasContextTagSupport() const = 0;
    virtual bool IsCommunityEditionEngine() const = 0;
    virtual GameVersion GetGameVersion() const = 0;
    /// Makes the window one for this game, as a file of another game does when it is opened.
    virtual void OnGameChanged(GameVersion version) = 0;
    /// Takes over the game of this version that `GetConnection` was connected to.
    virtual void OnConnectionEstablished(GameVersion version) = 0;
    /// Looks for a running game in the background.
    virtual void RedetectGame() = 0;
    virtual void ReLexAllEditors() = 0;
    virtual void ReindentAllEditors() = 0;
};
