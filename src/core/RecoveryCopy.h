#pragma once

#include "core/AutoRecovery.h"

#include <atomic>
#include <functional>
#include <memory>

/// The recovery copy of something with unsaved changes. A disk can take seconds to write it, so that is done on another
/// thread. The latest request counts, whatever is still being written.
class RecoveryCopy
{
public:
    /// Replaces the copy. When that fails, the one that was there stays.
    void Write(AutoRecovery::Content content);
    void Remove();

    /// Takes the place of an earlier copy, which goes as soon as there is a new one, or on `Remove`.
    void Replace(const wxString& base);

    bool IsBeingWritten() const { return m_stored->waiting > 0; }
    /// Whether the last copy couldn't be written.
    bool HasFailed() const { return m_stored->hasFailed; }

private:
    /// Only the job that runs uses the texts, so they need no lock.
    struct Stored
    {
        wxString base;         ///< of the copy on disk; empty when there is none
        wxString documentPath; ///< of the document when that copy was made
        std::atomic<bool> hasFailed = false;
        std::atomic<int> waiting = 0; ///< jobs that aren't done yet
    };

    void Do(std::function<void(Stored&)> job);

    std::shared_ptr<Stored> m_stored = std::make_shared<Stored>();
};
