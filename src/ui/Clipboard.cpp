#include "ui/Clipboard.h"

#include <wx/clipbrd.h>

void CopyToClipboard(const wxString& text)
{
    if (text.empty())
        return;
    wxClipboardLocker clipboard;
    if (!!clipboard)
        wxTheClipboard->SetData(new wxTextDataObject(text));
}
