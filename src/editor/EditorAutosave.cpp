#include "editor/EditorAutosave.h"

#include "core/Preferences.h"
#include "editor/AutoRecovery.h"
#include "editor/CaosEditorPanel.h"

namespace {

constexpr int kTypingPause = 3000;

} // namespace

EditorAutosave::EditorAutosave(CaosEditorPanel& editor) : m_editor(editor)
{
    m_timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { Write(); });
}

EditorAutosave::~EditorAutosave()
{
    if (m_editor.IsModified() && !m_declined)
        Write();
    else
        OnSaved();
}

void EditorAutosave::OnTextChanged()
{
    m_declined = false;
    if (Preferences::Current().autoRecovery)
        m_timer.StartOnce(kTypingPause);
}

void EditorAutosave::OnSaved()
{
    m_timer.Stop();
    if (!m_base.empty())
        AutoRecovery::Cleanup(m_base);
    m_base.clear();
}

void EditorAutosave::Adopt(const wxString& base)
{
    m_base = base;
    m_documentPath = m_editor.GetFilePath();
}

wxString EditorAutosave::ChooseBase() const
{
    const wxString path = m_editor.GetFilePath();
    if (!m_base.empty() && path == m_documentPath)
        return m_base;
    return path.empty() ? AutoRecovery::GetUntitledAutoSavePath(m_editor.GetNumber())
                        : AutoRecovery::GetNamedAutoSavePath(path);
}

void EditorAutosave::Write()
{
    if (!Preferences::Current().autoRecovery || !m_editor.IsModified())
        return;
    const wxString base = ChooseBase();
    if (!AutoRecovery::SaveText(base, m_editor.GetTextBytes(), m_editor.GetFilePath(), m_editor.GetTitle()))
        return;
    if (!m_base.empty() && m_base != base)
        AutoRecovery::Cleanup(m_base);
    Adopt(base);
}
