#pragma once

#include <wx/string.h>

class IAppFrame;

/// Opens files of every kind, each in its editor, and offers unsaved changes that a crash left behind.
class DocumentOpener
{
public:
    explicit DocumentOpener(IAppFrame& frame) : m_frame(frame) {}

    /// Opens a file, or brings its editor to the front.
    void Open(const wxString& path);

    /// Asks for files and opens them.
    void AskAndOpen();

private:
    void OpenScript(const wxString& path);
    void Remember(const wxString& path);

    IAppFrame& m_frame;
};
