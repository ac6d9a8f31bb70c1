#pragma once

#include "scriptorium/ScriptLibrary.h"

class CaosEditorPanel;
class IAppFrame;

// Changes the files of a bootstrap folder, and shows in the scriptorium what they have afterwards. On false `error`
// says why, and nothing has changed.

/// Whether a file belongs to the folder that the scriptorium shows.
bool IsInBootstrapFolder(const IAppFrame& frame, const wxString& path);

/// Shows what a file has now wherever single scripts of it are shown: in the scriptorium and in editors.
void ShowBootstrapFile(IAppFrame& frame, const wxString& path);

/// Shows these scripts as their files have them in the editors that came from there. What the user has changed stays.
void ShowInEditors(IAppFrame& frame, const ScriptLibrary& scripts);

/// Reads the file of a script that the scriptorium shows again.
bool RereadBootstrapFile(IAppFrame& frame, const ScriptKey& key);

/// Removes a script that the scriptorium shows from its file.
bool RemoveBootstrapScript(IAppFrame& frame, const ScriptKey& key, wxString& error);

/// Puts an editor's script back into the bootstrap file that it came from, whatever the scriptorium shows now. What
/// another program has made of the script since then is replaced only when the user says so.
bool SaveBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor, wxString& error);

/// Asks for a file and adds an editor's script to it. False when the editor has something else than one event script,
/// or the scriptorium shows no bootstrap folder.
bool SaveNewBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor);

/// Adds an editor's script at the end of a file, which may be new. The editor then belongs to that.
bool AddBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor, const wxString& path, wxString& error);
