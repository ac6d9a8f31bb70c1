#include "scriptorium/ScriptoriumPanel.h"

#include <utility>

ScriptoriumPanel::ScriptoriumPanel(wxWindow* parent, IAppFrame& frame) : Pane(parent), m_frame(frame) {}

void ScriptoriumPanel::ShowLibrary(ScriptoriumSource source, const wxString& path, ScriptLibrary library)
{
    m_source = source;
    m_sourcePath = path;
    m_library = std::move(library);
}

void ScriptoriumPanel::GoOnline(bool)
{
    m_source = ScriptoriumSource::RunningEngine;
    m_sourcePath.clear();
    m_library.clear();
    m_frame.GetServices().InvalidateSearchCaches();
}

void ScriptoriumPanel::OpenScript(const ScriptKey&, int) {}

void ScriptoriumPanel::NavigateToClassifier(int, int, int, int) {}

void ScriptoriumPanel::ApplyTheme(const ThemeColors&) {}
