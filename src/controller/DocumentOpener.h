#pragma once

#include <wx/string.h>
#include <wx/timer.h>

class IAppFrame;

/// Opens files of every kind, each in its editor, and offers unsaved changes that a crash left behind.
class DocumentOpener
{
public:
    explicit DocumentOpener(IAppFrame& frame);

    /// Opens a file, or brings its editor to the front.
    void Open(const wxString& path);

    /// Asks for files and opens them.
    void OnFileOpen();

    /// Lists a file among those that were opened last.
    void Remember(const wxString& path);

private:
    /// Brings the document of a file to the front. False when it isn't open.
    bool ActivateOpen(const wxString& path);
    void OpenRecent(int index);
    void ClearRecent();

    IAppFrame& m_frame;
    wxTimer m_saveTimer; ///< Many files may come at once: the settings are saved after the last one.
};
