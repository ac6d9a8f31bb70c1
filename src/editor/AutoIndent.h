#pragma once

#include "editor/Indentation.h"

#include <wx/timer.h>

class IAppFrame;
class wxStyledTextCtrl;
class wxStyledTextEvent;

/// Keeps a script indented while the user types: each new line at once, an edited line when the typing pauses.
class AutoIndent
{
public:
    AutoIndent(wxStyledTextCtrl& control, IAppFrame& frame);

    /// To be called for every change of the text, whoever made it.
    void OnModified(const wxStyledTextEvent& event);
    /// Places the caret's line after the user made it with Enter.
    void OnNewLine();

    /// Indents a line, and where it closes a block, the whole block. Does nothing while text is selected.
    void ReindentLine(int line);
    /// Moves the selected lines by one level. Inside one line, moving inward puts blanks or a tab in the selection's
    /// place.
    void ShiftSelection(bool outward);

    /// Indents the last edited line now if that is still to come.
    void Finish();
    /// Leaves the last edited line as it is.
    void Stop() { m_timer.Stop(); }

private:
    void OnAutoIndentTimer();
    void Apply(const std::vector<LineIndent>& places);
    IndentRules Rules() const;

    wxStyledTextCtrl& m_control;
    IAppFrame& m_frame;
    wxTimer m_timer;
    int m_editedLine = 0;
};
