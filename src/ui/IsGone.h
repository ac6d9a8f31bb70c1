#pragma once

#include <wx/string.h>

/// Whether a file or folder isn't there any more. Where a network doesn't answer, nobody knows.
bool IsGone(const wxString& path);
