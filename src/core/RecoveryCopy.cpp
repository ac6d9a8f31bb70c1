#include "core/RecoveryCopy.h"

void RecoveryCopy::Write(AutoRecovery::Content content)
{
    Do([content = std::move(content)](Stored& stored) {
        wxString base = content.documentPath == stored.documentPath ? stored.base : wxString();
        stored.hasFailed = !AutoRecovery::Save(content, base);
        if (stored.hasFailed)
            return;
        if (!stored.base.empty() && stored.base != base)
            AutoRecovery::Cleanup(stored.base);
        stored.base = base;
        stored.documentPath = content.documentPath;
    });
}

void RecoveryCopy::Remove()
{
    const auto remove = [](Stored& stored) {
        if (!stored.base.empty())
            AutoRecovery::Cleanup(stored.base);
        stored.base.clear();
        stored.hasFailed = false;
    };
    // Other copies may take long, and the program may be killed before it's this one's turn.
    if (IsBeingWritten())
        Do(remove);
    else
        remove(*m_stored);
}

void RecoveryCopy::Replace(const wxString& base)
{
    Do([base](Stored& stored) {
        if (stored.base.empty())
            stored.base = base;
        else if (stored.base != base)
            AutoRecovery::Cleanup(base);
    });
}

void RecoveryCopy::Do(std::function<void(Stored&)> job)
{
    ++m_stored->waiting;
    AutoRecovery::DoLater([stored = m_stored, job = std::move(job)] {
        job(*stored);
        --stored->waiting;
    });
}
