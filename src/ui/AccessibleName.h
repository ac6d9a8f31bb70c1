#pragma once

#include <wx/string.h>

class wxWindow;

/// Says what a screen reader calls a control that shows no name of its own.
void SetAccessibleName(wxWindow& control, const wxString& name);
