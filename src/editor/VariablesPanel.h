#pragma once

#include "caos/ScriptVariables.h"
#include "editor/ScriptPane.h"

class wxKeyEvent;
class wxSimpleHtmlListBox;

/// The variables of the script in front, with the names and descriptions that the script gives them. It leads to where
/// they are used, and writes into the script what the user says about them.
class VariablesPanel : public ScriptPane
{
public:
    VariablesPanel(wxWindow* parent, IAppFrame& frame);

    /// Reads the text again. The list changes only if the variables do.
    void RefreshTree();

    /// Asks for the name and the description of a numbered variable, as the script on a line (from 0) uses it, and
    /// writes them into the text.
    void EditIndexedVariable(std::string_view word, int line);

    /// Asks which handwritten descriptions should become metadata, and converts them.
    void ImportLegacyComments();
    bool HasLegacyComments() const { return m_legacyDefinitionCount > 0; }

    void ApplyTheme(const ThemeColors& colours) override;
    void OnShown(bool isShown) override;

private:
    void OnEditorChanged() override;
    void OnTextChanged() override;

    /// A row of the list.
    struct Row
    {
        std::string key; ///< tells it from all others, even after the list has changed
        const VariableDescriptions::VariableEntry* entry = nullptr; ///< one of `m_groups`; null for a title
    };

    /// Fills the list anew. What the user sees and has selected stays in place.
    void RebuildList();
    wxArrayString BuildRows();
    /// An empty one where the list has none.
    Row GetRow(int index) const;
    /// -1 for none.
    int FindRow(const std::string& key) const;
    VariableDescriptions::Keywords NamedKeywords() const;

    /// Says what is selected, which a screen reader can't find out: the list paints its rows itself.
    void TellScreenReader(int row);
    void OnItemActivated(int row);
    void OnKeyDown(wxKeyEvent& event);
    void ShowPanelContextMenu(int row, const wxPoint& point);
    void EditEntry(VariableDescriptions::VarMeta meta);

    wxSimpleHtmlListBox* m_list;
    std::vector<VariableDescriptions::VariableGroup> m_groups;
    std::vector<Row> m_rows;
    std::size_t m_legacyDefinitionCount = 0;
};

/// \name The variables pane of a main window
/// @{
VariablesPanel* GetVariablesPanel(IAppFrame& frame);
void RefreshVariables(IAppFrame& frame);
/// @}
