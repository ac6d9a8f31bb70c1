#pragma once

#include <wx/string.h>

class CaosEditorPanel;
class DocumentPanel;
class IAppFrame;
struct SaveFailure;

/// Saves and closes documents of every kind.
class DocumentSaver
{
public:
    explicit DocumentSaver(IAppFrame& frame);

    void OnFileSave();
    void OnFileSaveAs();
    /// Saves every modified document that has a place already.
    void OnFileSaveAll();

    /// Asks about unsaved changes, then closes the document and what belongs to it. False when the user wants to keep
    /// it.
    bool Close(DocumentPanel& document);
    /// Closes everything; stops when the user cancels.
    void OnFileCloseAll();

    /// Writes the active script as a page that looks like the editor.
    void OnFileExportHtml();
    void ExportHtml(CaosEditorPanel& editor, const wxString& path);

private:
    /// False when the document has no place yet. Failures are reported. Where another program has changed the file, the
    /// user decides.
    bool SaveInPlace(DocumentPanel& document);
    void Report(const SaveFailure& failure);

    IAppFrame& m_frame;
    bool m_isAsking = false; ///< whether to save a document that is to be closed
};
