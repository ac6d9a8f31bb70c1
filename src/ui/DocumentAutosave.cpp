#include "ui/DocumentAutosave.h"

#include "core/AutoRecovery.h"
#include "core/Preferences.h"
#include "ui/DocumentPanel.h"
#include "ui/IAppFrame.h"

#include <algorithm>
#include <vector>

namespace {

using namespace std::chrono_literals;

constexpr std::chrono::milliseconds kPause = 3s;
constexpr std::chrono::milliseconds kLongestWait = 10s;

std::vector<DocumentAutosave*> g_all;

} // namespace

DocumentAutosave::DocumentAutosave(DocumentPanel& document, IAppFrame& frame) : m_document(document), m_frame(frame)
{
    m_timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { Write(); });
    g_all.push_back(this);
}

DocumentAutosave::~DocumentAutosave()
{
    std::erase(g_all, this);
    if (m_document.IsModified() && !m_declined)
        Write();
    else
        OnSaved();
}

void DocumentAutosave::OnChanged()
{
    m_declined = false;
    if (!Preferences::Current().autoRecovery)
        return;
    const Clock::time_point now = Clock::now();
    if (!m_timer.IsRunning())
        m_latest = now + kLongestWait;
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(m_latest - now);
    m_timer.StartOnce(static_cast<int>(std::clamp(left, 1ms, kPause).count()));
}

void DocumentAutosave::OnSaved()
{
    m_timer.Stop();
    if (!m_base.empty())
        AutoRecovery::Cleanup(m_base);
    m_base.clear();
}

void DocumentAutosave::Adopt(const AutoRecovery::RecoveryInfo& copy)
{
    const wxString path = m_document.GetFilePath();
    if (copy.fileVersion != m_frame.GetKnownFileVersion(path))
        m_frame.NoteFileUnread(path); // Said first, so that the new copy doesn't claim to know this version.
    Write();
    if (m_base.empty())
        m_base = copy.basePath;
    else if (m_base != copy.basePath)
        AutoRecovery::Cleanup(copy.basePath);
}

void DocumentAutosave::StartAll()
{
    for (DocumentAutosave* autosave : g_all) {
        if (autosave->m_document.IsModified())
            autosave->OnChanged();
    }
}

void DocumentAutosave::WriteAll()
{
    for (DocumentAutosave* autosave : g_all) {
        if (autosave->m_timer.IsRunning())
            autosave->Write();
    }
}

void DocumentAutosave::Write()
{
    m_timer.Stop();
    if (!Preferences::Current().autoRecovery || !m_document.IsModified())
        return;
    std::optional<AutoRecovery::Content> content = m_document.GetRecoveryContent();
    if (!content)
        return;
    content->fileVersion = m_frame.GetKnownFileVersion(content->documentPath);
    wxString base = content->documentPath == m_documentPath ? m_base : wxString();
    if (!AutoRecovery::Save(*content, base)) {
        // There may be room on the disk again later.
        m_latest = Clock::now() + kLongestWait;
        m_timer.StartOnce(static_cast<int>(kLongestWait.count()));
        return;
    }
    if (!m_base.empty() && m_base != base)
        AutoRecovery::Cleanup(m_base);
    m_base = base;
    m_documentPath = content->documentPath;
}
