#pragma once

#include <wx/string.h>
#include <wx/timer.h>

class IAppFrame;

/// The editor that a file belongs in.
enum class DocumentKind
{
    Script,
    Patch,
    C2Object, ///< an object exported by Creatures 2
    Cob,
    Agent,
    Shader,
};

/// Goes by the file's extension. What is unknown is a script.
DocumentKind GetDocumentKind(const wxString& path);

/// Opens files of every kind, each in its editor, and offers unsaved changes that a crash left behind.
class DocumentOpener
{
public:
    explicit DocumentOpener(IAppFrame& frame);

    /// Opens a file, or brings its editor to the front.
    void Open(const wxString& path);

    /// Asks for files and opens them.
    void AskAndOpen();

private:
    bool ActivateOpen(const wxString& path);
    void OpenScript(const wxString& path);
    void OpenInOwnEditor(DocumentKind kind, const wxString& path);
    void Remember(const wxString& path);
    void Report(const wxString& error);

    IAppFrame& m_frame;
    wxTimer m_saveTimer; ///< Many files may come at once: the settings are saved after the last one.
};
