#pragma once

#include "patches/core/PatchStatus.h"

#include <wx/string.h>

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The folders from which a world's patches are run, one file after another. File names are UTF-8.
namespace PatchFolder {

struct FolderFile
{
    std::string name; ///< without the folder
    std::string text; ///< all of its bytes
};

/// Whether a folder's own name is "World Patches", in any case.
bool IsPatchFolder(const wxString& folder);

/// The patches and CAOS sources of a folder, in no particular order. What can't be read is left out.
std::vector<FolderFile> ReadFolder(const wxString& folder);

/// Whether the name is that of a CAOS source.
bool IsCosName(std::string_view name);

/// Whether file `a` is run before file `b`: by the numbers before their names, then by the names.
bool RunsBefore(std::string_view a, std::string_view b);

/// The digits at the start of a file name.
std::string_view LeadingNumber(std::string_view name);

/// The leading number without zeros in front; empty when the name has none.
std::string NumberValue(std::string_view name);

/// The number that a new file gets to run after all others, such as "03".
std::string NextNumber(std::span<const FolderFile> files);

/// Reasons against saving a patch under this name beside the other files of its folder, a sentence each: they have
/// its number, or change the same scripts later. `scripts` are those of the game, as far as they are known.
std::vector<wxString> FindClashes(std::string_view name, const WorldPatch::PatchFile& patch,
                                  const PatchStatus::GameScripts& scripts, std::span<const FolderFile> files);

/// Part of a file name made from a title: at most 40 lower-case letters, digits and single underscores.
wxString Slug(const wxString& title);

} // namespace PatchFolder
