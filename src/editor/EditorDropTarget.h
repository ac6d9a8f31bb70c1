#pragma once

#include <wx/dnd.h>

class IAppFrame;
class wxStyledTextCtrl;

/// Takes text into a text control, as the control does by itself, but opens files that are dropped on it.
class EditorDropTarget : public wxDropTarget
{
public:
    EditorDropTarget(wxStyledTextCtrl& control, IAppFrame& frame);

    wxDragResult OnEnter(wxCoord x, wxCoord y, wxDragResult result) override;
    wxDragResult OnDragOver(wxCoord x, wxCoord y, wxDragResult result) override;
    void OnLeave() override;
    wxDragResult OnData(wxCoord x, wxCoord y, wxDragResult result) override;

private:
    wxStyledTextCtrl& m_control;
    IAppFrame& m_frame;
    wxDataObjectComposite* m_data;
    wxFileDataObject* m_files;
    wxTextDataObject* m_text;
};
