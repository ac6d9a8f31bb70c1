#include "editor/ViewKeeper.h"

#include <wx/stc/stc.h>

#include <algorithm>

ViewKeeper::ViewKeeper(wxStyledTextCtrl& control)
    : m_control(control),
      m_caretVisible(control.GetLineVisible(CaretLine())),
      m_linesAboveCaret(control.VisibleFromDocLine(CaretLine()) - control.GetFirstVisibleLine()),
      m_offset(control.GetXOffset())
{
    m_control.Freeze();
}

ViewKeeper::~ViewKeeper()
{
    if (m_caretVisible)
        m_control.EnsureVisible(CaretLine());
    m_control.SetFirstVisibleLine(std::max(0, m_control.VisibleFromDocLine(CaretLine()) - m_linesAboveCaret));
    m_control.SetXOffset(m_offset);
    m_control.Thaw();
}

int ViewKeeper::CaretLine() const
{
    return m_control.LineFromPosition(m_control.GetCurrentPos());
}
