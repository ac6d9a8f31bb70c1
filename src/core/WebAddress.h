#pragma once

#include <wx/string.h>

#include <filesystem>
#include <string>

/// The address of a wiki page: each "%s" of the template becomes the page's name, safely encoded.
wxString WikiAddress(const wxString& addressTemplate, const wxString& page);

/// The address of a file on this computer, for browsers.
std::string FileAddress(const std::filesystem::path& path);
