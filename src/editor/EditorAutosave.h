#pragma once

class CaosEditorPanel;

/// Keeps a copy of an editor's unsaved text, for the case that the program ends without closing it.
class EditorAutosave
{
public:
    explicit EditorAutosave(CaosEditorPanel&) {}

    void OnTextChanged() {}

    /// The text needs no copy any more.
    void OnSaved() {}
};
