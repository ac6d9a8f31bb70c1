#pragma once

#include "formats/AgentDocument.h"

#include <wx/arrstr.h>

/// The files that an agent file carries, as its agents refer to them. Sorted, and each name once.
struct BundledFiles
{
    explicit BundledFiles(const AgentDocument& document);

    wxArrayString sprites;   ///< whole names
    wxArrayString galleries; ///< the same files without folder and extension
    wxArrayString genomes;   ///< without folder and extension
};
