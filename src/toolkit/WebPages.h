#pragma once

#include <wx/string.h>

/// Opens a web page in the user's browser. Any other address is refused, and the user is told: it could lead to
/// whatever lies on this computer.
void OpenWebPage(const wxString& address);

/// The address of the wiki's page of that name, as the user's settings have it.
wxString WikiPage(wxString name);
