#pragma once

#include <wx/string.h>
#include <wx/timer.h>

class CaosEditorPanel;

/// Keeps a recovery copy of an editor's unsaved text, for the case that the program ends without closing it.
class EditorAutosave
{
public:
    explicit EditorAutosave(CaosEditorPanel& editor);
    /// Removes the copy, unless the editor goes with changes that were neither saved nor declined.
    ~EditorAutosave();

    /// Writes a new copy once the user has stopped typing for some seconds.
    void OnTextChanged();

    /// The text needs no copy any more.
    void OnSaved();

    /// Whether the user, when asked, chose not to save the changes. Another change takes that back.
    void SetDeclined(bool declined) { m_declined = declined; }

    /// Takes over the copy that the text was recovered from, so that it stays until the text is saved or declined.
    void Adopt(const wxString& base);

private:
    void Write();
    wxString ChooseBase() const;

    CaosEditorPanel& m_editor;
    wxTimer m_timer;
    wxString m_base;         ///< of the copy on disk; empty when there is none
    wxString m_documentPath; ///< of the document when that copy was made
    bool m_declined = false;
};
