#pragma once

class wxStyledTextCtrl;

/// Keeps the caret's line at its height on the screen while the text around it changes. The control is repainted once,
/// at the end.
class ViewKeeper
{
public:
    explicit ViewKeeper(wxStyledTextCtrl& control);
    ~ViewKeeper();
    ViewKeeper(const ViewKeeper&) = delete;
    ViewKeeper& operator=(const ViewKeeper&) = delete;

private:
    int CaretLine() const;

    wxStyledTextCtrl& m_control;
    bool m_caretVisible; ///< false when it was inside folded lines; they then stay folded
    int m_linesAboveCaret;
    int m_offset;
};
