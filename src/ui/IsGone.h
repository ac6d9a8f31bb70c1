#pragma once

#include <wx/string.h>

/// Whether a file or folder isn't there any more. False where a network doesn't answer.
bool IsGone(const wxString& path);
