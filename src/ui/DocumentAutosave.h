#pragma once

#include <wx/string.h>
#include <wx/timer.h>

#include <chrono>

class DocumentPanel;
class IAppFrame;
namespace AutoRecovery {
struct RecoveryInfo;
}

/// Keeps a recovery copy of a document's unsaved changes, for the case that the program ends without closing it. The
/// document owns it, and tells with `DocumentPanel::GetRecoveryContent` what the copy holds.
class DocumentAutosave
{
public:
    DocumentAutosave(DocumentPanel& document, IAppFrame& frame);
    /// Removes the copy, unless the document goes with changes that were neither saved nor declined.
    ~DocumentAutosave();

    /// Writes a new copy once the user pauses for some seconds, and every ten seconds while there is no pause.
    void OnChanged();

    /// The document needs no copy any more.
    void OnSaved();

    /// Whether the user, when asked, chose not to save the changes. Another change takes that back.
    void SetDeclined(bool declined) { m_declined = declined; }

    /// Replaces the copy that the document was recovered from, as another program may be offering that one too. The new
    /// one stays until the document is saved or declined. When the changes were made to another version of the file
    /// than there is now, the user is asked before they are saved over it.
    void Adopt(const AutoRecovery::RecoveryInfo& copy);

    /// Sees to copies of all unsaved changes, once the settings want them again.
    static void StartAll();

    /// Writes the copies that are still to be written, as when the program is about to be ended.
    static void WriteAll();

private:
    using Clock = std::chrono::steady_clock;

    void Write();

    DocumentPanel& m_document;
    IAppFrame& m_frame;
    wxTimer m_timer;            ///< runs while there are changes that the copy lacks
    Clock::time_point m_latest; ///< when these are written, however busy the user is
    wxString m_base;            ///< of the copy on disk; empty when there is none
    wxString m_documentPath;    ///< of the document when that copy was made
    bool m_declined = false;
};
