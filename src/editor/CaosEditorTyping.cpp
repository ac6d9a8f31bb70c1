// What the script editor does with keys: completing, indenting and pasting.

#include "caos/ScriptFormatter.h"
#include "core/Preferences.h"
#include "editor/AutoIndent.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptText.h"
#include "toolkit/EditStep.h"
#include "ui/CaosCompletion.h"
#include "ui/IAppFrame.h"

#include <wx/stc/stc.h>

void CaosEditorPanel::OnCharAdded(wxStyledTextEvent& event)
{
    event.Skip();
    if (event.GetKey() == '\n' && !m_plainText)
        m_autoIndent->OnNewLine();
}

void CaosEditorPanel::OnKeyDown(wxKeyEvent& event)
{
    const int key = event.GetKeyCode();
    const int modifiers = event.GetModifiers();
    if (m_text->AutoCompActive()) {
        event.Skip();
    } else if (key == WXK_TAB && modifiers == wxMOD_NONE) {
        const bool completes = !m_plainText && Preferences::Current().tabCompletion;
        if (!completes || !CaosCompletion::Complete(*m_text, m_frame.GetSyntax(), {}, false))
            m_autoIndent->ShiftSelection(false);
    } else if (key == WXK_TAB && modifiers == wxMOD_SHIFT) {
        m_autoIndent->ShiftSelection(true);
    } else if ((key == 'V' && modifiers == wxMOD_CONTROL) || (key == WXK_INSERT && modifiers == wxMOD_SHIFT)) {
        PasteWithReformat();
    } else {
        event.Skip();
    }
}

void CaosEditorPanel::ConvertLeadingIndentation()
{
    if (m_plainText)
        return;
    const std::string text = GetTextBytes();
    const std::string converted = ConvertIndentation(text, m_text->GetTabWidth(), m_text->GetUseTabs());
    if (converted != text)
        ApplyReformattedText(converted);
}

void CaosEditorPanel::Reformat()
{
    if (m_plainText)
        return;
    const Preferences& preferences = Preferences::Current();
    const GameVersion game = m_origin.GetGame(m_frame.GetGameVersion());
    const LayoutOptions layout{preferences.tabWidth, preferences.indentUseTabs, preferences.indentComments,
                               preferences.preserveNewlinesOnReformat, !IsNewerGame(game)};
    const std::string text = GetTextBytes();
    std::string result = ScriptFormatter::Reformat(text, *GetCommands(m_frame, game), layout);
    if (text.ends_with('\n') && !result.ends_with('\n'))
        result += '\n'; // A layout ends with its last line, a file with the end of that line.
    if (result != text)
        ApplyReformattedText(result);
}

void CaosEditorPanel::PasteWithReformat()
{
    const EditStep step(*m_text);
    const int start = m_text->GetSelectionStart();
    m_text->Paste();
    const bool hasLines = m_text->LineFromPosition(start) != m_text->GetCurrentLine();
    if (hasLines && Preferences::Current().reformatOnPaste && m_frame.GetSyntax().IsLoaded())
        Reformat();
}
