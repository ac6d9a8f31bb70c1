#pragma once

#include <wx/string.h>

/// Ends an operation with the text to show: `return Fail(error, "File too small");`
inline bool Fail(wxString& error, const wxString& text)
{
    error = text;
    return false;
}
