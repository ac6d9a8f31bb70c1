#pragma once

#include <wx/string.h>

class CaosEditorPanel;
class IAppFrame;

/// Saves and closes documents. A script that belongs to something else goes back there.
class DocumentSaver
{
public:
    explicit DocumentSaver(IAppFrame& frame) : m_frame(frame) {}

    void Save();
    void SaveAs();
    /// Saves every modified document that has a place already.
    void SaveAll();
    /// Closes everything, asking for each modified document; stops when the user cancels.
    void CloseAll();

    /// Makes the script a file of its own, which no longer belongs to where it came from.
    void SaveScriptAs(CaosEditorPanel& editor, const wxString& path);

    /// Writes the active script as a page that looks like the editor.
    void ExportHtml();
    void ExportHtml(CaosEditorPanel& editor, const wxString& path);

private:
    /// False when the script has no place yet. Failures are reported. Where another program has changed the file, the
    /// user decides.
    bool SaveInPlace(CaosEditorPanel& editor);
    void ReportFailedSave(const CaosEditorPanel& editor, const wxString& error);
    void ShowSaveFailure(const wxString& text);
    void Report(const wxString& error);

    IAppFrame& m_frame;
};
