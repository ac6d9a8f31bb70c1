#pragma once

#include "patches/core/PatchFileText.h"
#include "patches/core/WorldPatch.h"

namespace WorldPatch {

/// A patch, and where the text of its operations stands.
struct PatchReading
{
    PatchFile file;
    std::vector<PatchFileText::OpSpan> spans; ///< one for each of the file's `ops`
    std::size_t insertAt = 0;                 ///< where a new operation belongs
};

/// The one walk through a patch text: for its meaning and for editing it in place.
PatchReading ReadPatch(std::string_view text);

} // namespace WorldPatch
