#include "editor/CaosEditorPanel.h"

#include <wx/stc/stc.h>

void CaosEditorPanel::ConvertLeadingIndentation()
{
    if (m_plainText)
        return;
    m_text->BeginUndoAction();
    for (int line = 0; line < m_text->GetLineCount(); ++line) {
        // Setting the indentation of a line writes it in tabs or blanks, as the control uses them.
        const int indentation = m_text->GetLineIndentation(line);
        if (indentation > 0 && m_text->GetLineIndentPosition(line) < m_text->GetLineEndPosition(line))
            m_text->SetLineIndentation(line, indentation);
    }
    m_text->EndUndoAction();
}

void CaosEditorPanel::PasteWithReformat()
{
    m_text->Paste();
}
