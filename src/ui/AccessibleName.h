#pragma once

#include <wx/string.h>

class wxWindow;

/// Says what a screen reader calls a control that shows no name of its own.
void SetAccessibleName(wxWindow& control, const wxString& name);

/// Says what a screen reader tells besides, and at once when it changes: for a control that paints its own contents.
void SetAccessibleDescription(wxWindow& control, const wxString& description);
