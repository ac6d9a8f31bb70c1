#pragma once

#include <memory>

class CaosEditorPanel;
class wxContextMenuEvent;
class wxMenu;
class wxMouseEvent;
class wxPoint;
class wxStyledTextCtrl;

/// The menu that a right click into a script opens, or the menu key: what can be done with the word there, and the
/// usual editing commands.
class EditorMenu
{
public:
    explicit EditorMenu(CaosEditorPanel& editor);

    /// The menu for a place of the script.
    std::unique_ptr<wxMenu> Build(int position);

private:
    void OnRightDown(wxMouseEvent& event);
    void OnMenuKey(wxContextMenuEvent& event);
    void Show(int position, const wxPoint& point);

    CaosEditorPanel& m_editor;
    wxStyledTextCtrl& m_text;
};
