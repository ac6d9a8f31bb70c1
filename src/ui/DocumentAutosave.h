#pragma once

#include "core/RecoveryCopy.h"

#include <wx/timer.h>

#include <chrono>

class DocumentPanel;
class IAppFrame;

/// Keeps a recovery copy of a document's unsaved changes, in case the program ends without closing it. The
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

    /// Writes the copies that are still to be written, and waits for them, as when the program is about to be ended.
    static void WriteAll();

private:
    using Clock = std::chrono::steady_clock;

    void OnAutoSaveTimer();
    void Write();

    DocumentPanel& m_document;
    IAppFrame& m_frame;
    RecoveryCopy m_copy;
    wxTimer m_timer;
    bool m_hasNews = false;     ///< changes that the copy lacks
    Clock::time_point m_latest; ///< when these are written, however busy the user is
    bool m_declined = false;
};
