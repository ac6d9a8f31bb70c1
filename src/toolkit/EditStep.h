#pragma once

#include <wx/stc/stc.h>
#include <wx/wupdlock.h>

/// While it lives, all changes of a text control count as one step for undo, and the control isn't repainted. They are
/// the program's: nothing treats them like typing.
class EditStep
{
public:
    explicit EditStep(wxStyledTextCtrl& control) : m_control(control), m_noUpdates(&control)
    {
        m_control.BeginUndoAction();
        ++s_steps;
    }
    ~EditStep()
    {
        --s_steps;
        m_control.EndUndoAction();
    }
    EditStep(const EditStep&) = delete;
    EditStep& operator=(const EditStep&) = delete;

    /// Whether a change that is reported now belongs to such a step.
    static bool IsUnderWay() { return s_steps > 0; }

private:
    inline static int s_steps = 0;

    wxStyledTextCtrl& m_control;
    wxWindowUpdateLocker m_noUpdates;
};
