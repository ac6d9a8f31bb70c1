#pragma once

#include <wx/string.h>

class CaosEditorPanel;

/// A document that opens its scripts in editors of their own and takes their text back.
///
/// It alone knows which script an editor shows and finds it by the editor's pointer, so that a script that moved or
/// went away in the document is never mistaken for another.
class ScriptOwner
{
public:
    virtual ~ScriptOwner() = default;

    /// Takes the editor's text into the document. The document isn't written to disk by this.
    /// False, with an error to show, when the text can't be stored or its script is gone.
    virtual bool TakeScript(CaosEditorPanel& editor, const wxString& text, wxString& error) = 0;

    /// Says that an editor's text is changing. The document's recovery copy keeps it.
    virtual void OnScriptEdited() {}

    /// Says that the editor is closing or has become the editor of something else.
    virtual void NotifyDependentClosed(CaosEditorPanel& editor) = 0;

    /// The document's own file, for the status bar; empty when there is none.
    virtual wxString GetOwnerPath() const = 0;
};
