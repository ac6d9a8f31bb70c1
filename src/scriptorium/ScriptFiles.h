#pragma once

#include "scriptorium/ScriptLibrary.h"
#include "ui/WindowParts.h"

#include <vector>

class CaosEditorPanel;
class IAppFrame;

/// Dumps of a game's scripts, and the bootstrap folder: showing them in the scriptorium, and changing their files.
class ScriptFiles : public Capability
{
public:
    explicit ScriptFiles(IAppFrame& frame);
};

/// \name What the scriptorium's pane lets the user do with files. All of it tells the user about failures.
/// @{

/// Reads the dump or the bootstrap folder that the scriptorium shows again, and shows it as it is now.
void RefreshScriptFiles(IAppFrame& frame);

/// Opens a script of the dump or the bootstrap folder as its file has it now, or brings the editor that shows it to the
/// front. Null when the file no longer has it.
CaosEditorPanel* OpenFileScript(IAppFrame& frame, const ScriptKey& key);

/// Asks, then takes a script of the bootstrap folder out of its file. The scriptorium then shows what is left: the
/// script stays when another file, or the same one, defines it once more. False when nothing was deleted.
bool DeleteBootstrapScript(IAppFrame& frame, const ScriptKey& key);

/// All scripts of a species as their editors show them, by event, from whatever the scriptorium shows. The title is
/// that of the dialog in which the user can cancel it. False with an error, or without one when the user cancelled.
bool CollectSpeciesScripts(IAppFrame& frame, int family, int genus, int species, const wxString& title,
                           std::vector<CachedScript>& scripts, wxString& error);

/// Asks for a file and writes the scripts of a species into it.
void ExportSpeciesScripts(IAppFrame& frame, int family, int genus, int species);

/// Shows the folder with the file of a bootstrap script in the desktop's file manager.
void ShowCosFile(IAppFrame& frame, const ScriptKey& key);

/// Looks for the file of a script in the bootstrap folders of the window's game, and shows its folder. An event of -1
/// means any script of the species.
void RevealInBootstrap(IAppFrame& frame, const ScriptKey& key);
/// @}
