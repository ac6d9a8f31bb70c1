#pragma once

#include "formats/C2ObjectFile.h"

/// Writes the commands that make an exported object again, below a comment about it and the scripts that came with it.
/// The result is game text, not indented.
std::string MakeObjectScript(const C2ObjectFile& object);
