#pragma once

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

    /// Writes the active script as a page that looks like the editor.
    void ExportHtml();

private:
    IAppFrame& m_frame;
};
