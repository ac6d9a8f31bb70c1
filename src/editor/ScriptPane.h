#pragma once

#include "core/TextUtil.h"
#include "ui/Pane.h"

#include <wx/timer.h>

#include <vector>

class CaosEditorPanel;
class wxDialog;
class wxStyledTextEvent;

/// A pane about the script in front. It follows the text after each pause in typing, and can change it.
class ScriptPane : public Pane
{
public:
    ScriptPane(wxWindow* parent, IAppFrame& frame);
    ~ScriptPane() override;

    /// Shows the script of another editor, or none.
    void SetEditor(CaosEditorPanel* editor);

    void OnActiveDocumentChanged(DocumentPanel* document) override;

protected:
    /// Null for none.
    CaosEditorPanel* GetEditor() const { return m_editor; }
    IAppFrame& GetAppFrame() const { return m_frame; }

    /// The pane is about to leave an editor that goes on living.
    virtual void OnLeavingEditor() {}
    /// There is another editor, or none.
    virtual void OnEditorChanged() = 0;
    /// The text of the editor has changed.
    virtual void OnTextChanged() = 0;

    /// Brings the editor to the front and goes to one of its lines.
    void GoToLine(int line);
    /// Changes the script, with one edit after the other, in one step for undo. What the user sees of it stays in
    /// place.
    void ChangeScript(const std::vector<TextReplacement>& edits);
    /// Asks the user something about the script. False when they cancel, or when the pane shows another script by then.
    bool Ask(wxDialog& dialog);

private:
    void UnbindFromEditor();
    void OnEditorModified(wxStyledTextEvent& event);
    void OnEditorDestroyed(wxWindowDestroyEvent& event);

    IAppFrame& m_frame;
    CaosEditorPanel* m_editor = nullptr;
    wxTimer m_refreshTimer;
};
