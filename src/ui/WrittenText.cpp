#include "ui/WrittenText.h"

#include <wx/stc/stc.h>

wxStyledTextCtrl* FindWrittenText()
{
    auto* text = dynamic_cast<wxStyledTextCtrl*>(wxWindow::FindFocus());
    return text && !text->GetReadOnly() ? text : nullptr;
}
