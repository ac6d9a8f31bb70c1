#include "controller/EditCommands.h"

#include "caos/ScriptFormatter.h"
#include "editor/CaosEditorPanel.h"
#include "ui/EditStep.h"
#include "ui/IAppFrame.h"
#include "ui/StyledText.h"

#include <gtk/gtk.h>
#include <wx/frame.h>
#include <wx/numdlg.h>
#include <wx/stc/stc.h>

#include <algorithm>

namespace {

constexpr std::string_view kComment = "*";

/// The text field that has the focus, but for those of the script editors.
wxTextEntryBase* FindFocusedField()
{
    return FocusIsInScriptEditor() ? nullptr : dynamic_cast<wxTextEntryBase*>(wxWindow::FindFocus());
}

/// Fields for numbers hold text too, but the toolkit gives no access to it.
GtkEditable* FindFocusedNumberField()
{
    const wxWindow* focus = wxWindow::FindFocus();
    return focus && GTK_IS_SPIN_BUTTON(focus->GetHandle()) ? GTK_EDITABLE(focus->GetHandle()) : nullptr;
}

void Act(wxTextEntryBase& field, EditCommands::Clipboard operation)
{
    using enum EditCommands::Clipboard;
    switch (operation) {
    case Cut:
        return field.Cut();
    case Copy:
        return field.Copy();
    case Paste:
        return field.Paste();
    case SelectAll:
        return field.SelectAll();
    case Undo:
        return field.Undo();
    case Redo:
        return field.Redo();
    }
}

void Act(GtkEditable* field, EditCommands::Clipboard operation)
{
    using enum EditCommands::Clipboard;
    switch (operation) {
    case Cut:
        return gtk_editable_cut_clipboard(field);
    case Copy:
        return gtk_editable_copy_clipboard(field);
    case Paste:
        return gtk_editable_paste_clipboard(field);
    case SelectAll:
        return gtk_editable_select_region(field, 0, -1);
    case Undo:
    case Redo:
        return;
    }
}

/// Changes each line that the selection touches, all in one step for undo.
template<typename Change>
void ChangeSelectedLines(CaosEditorPanel* editor, const Change& change)
{
    if (!editor)
        return;
    wxStyledTextCtrl& text = editor->GetTextControl();
    const int first = text.LineFromPosition(text.GetSelectionStart());
    const int last = editor->BlockOperationEndLine();
    const EditStep step(text);
    for (int line = first; line <= last; ++line)
        change(text, line);
    editor->KeepIndentation();
}

} // namespace

void EditCommands::Do(Clipboard operation)
{
    if (wxTextEntryBase* field = FindFocusedField())
        return Act(*field, operation);
    if (GtkEditable* field = FindFocusedNumberField())
        return Act(field, operation);
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (!editor)
        return;
    if (operation == Clipboard::Paste)
        editor->PasteWithReformat();
    else
        Act(editor->GetTextControl(), operation);
}

bool EditCommands::CanDo() const
{
    return m_frame.GetActiveEditor() || m_frame.GetActiveCobEditor() || m_frame.GetActiveAgentEditor() ||
           FindFocusedField() || FindFocusedNumberField();
}

void EditCommands::GoToLine()
{
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (!editor)
        return;
    const long line = wxGetNumberFromUser("Enter line number:", "Line:", "Go To Line", 1, 1,
                                          editor->GetTextControl().GetLineCount(), m_frame.GetFrame());
    if (line > 0)
        editor->GoToLine(static_cast<int>(line) - 1);
}

void EditCommands::IndentBlock(int direction)
{
    ChangeSelectedLines(m_frame.GetActiveEditor(), [&](wxStyledTextCtrl& text, int line) {
        const int indentation = text.GetLineIndentation(line) + direction * text.GetTabWidth();
        text.SetLineIndentation(line, std::max(indentation, 0));
    });
}

void EditCommands::CommentBlock()
{
    ChangeSelectedLines(m_frame.GetActiveEditor(), [](wxStyledTextCtrl& text, int line) {
        const int start = text.PositionFromLine(line);
        StyledText::ReplaceBytes(text, start, start, kComment);
    });
}

void EditCommands::UncommentBlock()
{
    ChangeSelectedLines(m_frame.GetActiveEditor(), [](wxStyledTextCtrl& text, int line) {
        const int start = text.GetLineIndentPosition(line);
        const int end = start + static_cast<int>(kComment.size());
        if (end <= text.GetLineEndPosition(line) && StyledText::GetBytes(text, start, end) == kComment)
            StyledText::ReplaceBytes(text, start, end, "");
    });
}

void EditCommands::Reformat()
{
    if (CaosEditorPanel* editor = m_frame.GetActiveEditor())
        editor->Reformat();
}

void EditCommands::SendToCommandLine()
{
    if (CaosEditorPanel* editor = m_frame.GetActiveEditor()) {
        const std::string script = StyledText::GetSelectionOrAll(editor->GetTextControl());
        m_frame.SendToCommandLine(wxString::FromUTF8(ScriptFormatter::Flatten(script, " ", true)));
    }
}

void EditCommands::CopyAsSingleLine()
{
    if (CaosEditorPanel* editor = m_frame.GetActiveEditor())
        editor->CopyAsSingleLine();
}

void EditCommands::CopyAsHtml()
{
    if (CaosEditorPanel* editor = m_frame.GetActiveEditor())
        editor->CopyAsHtml();
}
