#include "editor/EditorDropTarget.h"

#include "ui/IAppFrame.h"

#include <wx/stc/stc.h>

EditorDropTarget::EditorDropTarget(wxStyledTextCtrl& control, IAppFrame& frame)
    : m_control(control),
      m_frame(frame),
      m_data(new wxDataObjectComposite),
      m_files(new wxFileDataObject),
      m_text(new wxTextDataObject)
{
    // File managers offer the names as text, too.
    m_data->Add(m_files, true);
    m_data->Add(m_text);
    SetDataObject(m_data);
}

wxDragResult EditorDropTarget::OnEnter(wxCoord x, wxCoord y, wxDragResult result)
{
    return m_control.DoDragEnter(x, y, result);
}

wxDragResult EditorDropTarget::OnDragOver(wxCoord x, wxCoord y, wxDragResult result)
{
    return m_control.DoDragOver(x, y, result);
}

void EditorDropTarget::OnLeave()
{
    m_control.DoDragLeave();
}

wxDragResult EditorDropTarget::OnData(wxCoord x, wxCoord y, wxDragResult result)
{
    if (!GetData())
        return wxDragNone;
    if (m_data->GetReceivedFormat() != wxDF_FILENAME)
        return m_control.DoDropText(x, y, m_text->GetText()) ? result : wxDragNone;
    m_control.DoDragLeave();
    for (const wxString& file : m_files->GetFilenames())
        m_frame.OpenFile(file);
    return wxDragCopy;
}
