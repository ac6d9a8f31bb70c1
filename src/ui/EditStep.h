#pragma once

#include <wx/stc/stc.h>
#include <wx/wupdlock.h>

/// While it lives, all changes of a text control count as one step for undo, and the control isn't repainted.
class EditStep
{
public:
    explicit EditStep(wxStyledTextCtrl& control) : m_control(control), m_noUpdates(&control)
    {
        m_control.BeginUndoAction();
    }
    ~EditStep() { m_control.EndUndoAction(); }
    EditStep(const EditStep&) = delete;
    EditStep& operator=(const EditStep&) = delete;

private:
    wxStyledTextCtrl& m_control;
    wxWindowUpdateLocker m_noUpdates;
};
