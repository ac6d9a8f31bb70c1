#pragma once

#include <wx/string.h>

/// The address of a wiki page: each "%s" of the template becomes the page's name, safely encoded.
wxString WikiAddress(const wxString& addressTemplate, const wxString& page);
