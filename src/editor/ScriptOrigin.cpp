#include "editor/ScriptOrigin.h"

ScriptSourceKind ScriptOrigin::GetKind() const
{
    if (m_source)
        return m_source->GetKind();
    return m_key ? ScriptSourceKind::Game : ScriptSourceKind::OtherSource;
}

wxString ScriptOrigin::GetLabel() const
{
    if (m_source)
        return m_source->GetLabel();
    return m_key ? "scriptorium" : "";
}

void ScriptOrigin::SetKey(const std::optional<ScriptKey>& key)
{
    if (m_key == key)
        return;
    m_key = key;
    m_fetched.reset();
}
