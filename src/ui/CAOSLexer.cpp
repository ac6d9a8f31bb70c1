#include "ui/CAOSLexer.h"

#include "ui/StyledText.h"

#include <wx/stc/stc.h>

void CAOSLexer::Init(wxStyledTextCtrl& control, const CAOSSyntax* syntax, const ThemeColors& colours)
{
    m_syntax = syntax;
    control.SetLexer(wxSTC_LEX_CONTAINER);
    StyledText::ApplyLook(control, colours);
}

void CAOSLexer::StyleNeeded(wxStyledTextCtrl& control, int endPosition)
{
    const int start = control.GetEndStyled();
    control.StartStyling(start);
    control.SetStyling(endPosition - start, 0);
}

void CAOSLexer::ApplyPlainTextTheme(wxStyledTextCtrl& control, const ThemeColors& colours)
{
    control.SetLexer(wxSTC_LEX_NULL);
    StyledText::ApplyLook(control, colours);
    control.SetMarginWidth(2, 0);
    control.SetMarginSensitive(2, false);
    control.Colourise(0, -1);
}
