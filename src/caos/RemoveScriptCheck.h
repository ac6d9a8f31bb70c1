#pragma once

#include "caos/ValidationError.h"

#include <string_view>
#include <vector>

/// Whether a file's remove script takes out just the event scripts that the file installs. Warnings, sorted by line;
/// none for a file without a remove script.
std::vector<ValidationError> CheckRemoveScript(std::string_view text);
