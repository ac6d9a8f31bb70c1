#include "scriptorium/ScriptLibrary.h"

#include "caos/ClassifierNames.h"

wxString GetScriptTitle(const ClassifierNames& names, const ScriptKey& key)
{
    std::string title = ToString(key);
    if (const std::string species = names.GetSpeciesName(key.family, key.genus, key.species); !species.empty())
        title += " (" + species + ")";
    if (const std::string event = names.GetEventName(key.event); !event.empty())
        title += " [" + event + "]";
    return wxString::FromUTF8(title);
}
