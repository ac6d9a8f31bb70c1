#pragma once

#include "caos/ScriptDefinitions.h"
#include "caos/ScriptOutline.h"
#include "editor/ScriptPane.h"
#include "toolkit/TreeKeeper.h"

/// The outline of the script in front: its install scripts, its event scripts by classifier with their subroutines,
/// and its remove scripts. It leads to the lines. For each editor it looks as the user last left it.
class NavigationPanel : public ScriptPane
{
public:
    NavigationPanel(wxWindow* parent, IAppFrame& frame);

    /// Reads the text again. The tree changes only if the outline does.
    void RefreshTree();
    /// Reads the text and makes the tree anew, as after a change of the game's names.
    void RebuildTree();

    /// Ask for a name and write it into the script. True when one was written.
    bool DefineClassifier(int family, int genus, int species);
    bool DefineScript(int family, int genus, int species, int event);

    /// Writes a name into the script, in one step for undo. False without an editor.
    bool InsertOrUpdateDefinition(const ScriptDefinition& definition);

    void OnShown(bool isShown) override;
    void ApplyTheme(const ThemeColors& colours) override;

private:
    void OnLeavingEditor() override;
    void OnEditorChanged() override;
    void OnTextChanged() override;

    /// Takes the text of the editor, whether or not the pane is shown.
    void ReadOutline();
    /// Fills the tree. Without a view the classifiers are unfolded.
    void ShowOutline(const std::optional<TreeViewState>& view);
    void BuildTree(const wxTreeItemId& root);
    void ExpandTopLevel();
    bool AskForName(ScriptDefinition definition);
    /// The name that the script gives to a thing; empty when it gives none.
    std::string FindDefinedName(const ScriptDefinition& definition) const;

    void OnItemActivated(wxTreeEvent& event);
    void OnItemMenu(wxTreeEvent& event);

    wxTreeCtrl* m_tree;
    TreeKeeper m_keeper;
    ScriptOutline m_outline;
    std::optional<std::string> m_structureSignature; ///< of the outline that the tree shows; none while that is old
};

/// \name The outline of a main window
/// @{
NavigationPanel* GetNavigationPanel(IAppFrame& frame);
void ShowNavigationWindow(IAppFrame& frame);
void ToggleNavigation(IAppFrame& frame);
bool IsNavigationVisible(const IAppFrame& frame);
void RefreshNavigation(IAppFrame& frame);
/// @}
