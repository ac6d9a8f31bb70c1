#pragma once

#include <wx/string.h>

/// Whether a file or folder isn't there any more. False where nobody can tell, as on a network that doesn't answer.
bool IsGone(const wxString& path);
