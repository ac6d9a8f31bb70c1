#pragma once

#include <wx/string.h>

class wxWindow;

/// Says what a screen reader calls a control that shows no name of its own.
void SetAccessibleName(wxWindow& control, const wxString& name);

/// Whether a screen reader has a name for the control, be it one of its own or what it shows.
bool HasAccessibleName(const wxWindow& control);

/// Names the fields of a window that have no names yet after the labels that were made before them.
void NameFieldsAfterLabels(wxWindow& window);

/// Says what a screen reader adds to the name, and reads out at once when it changes: for a control that paints its own
/// contents.
void SetAccessibleDescription(wxWindow& control, const wxString& description);
