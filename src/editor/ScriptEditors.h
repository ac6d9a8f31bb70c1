#pragma once

#include "caos/ScriptKey.h"
#include "ui/DocumentKind.h"
#include "ui/Services.h"

#include <wx/string.h>

#include <functional>
#include <string>
#include <vector>

class CaosEditorPanel;
class IAppFrame;
class ScriptOwner;
class SinceAsked;

/// CAOS text in files of its own, and every script that is shown from elsewhere.
extern const DocumentKind kScriptDocuments;

/// Whether a file's name shows that it isn't CAOS: a catalogue, or the text that an agent is made from.
bool IsPlainTextFile(const wxString& path);

/// \name The script editors of a main window. An editor that the window doesn't hold is ignored.
/// @{

std::vector<CaosEditorPanel*> GetEditors(const IAppFrame& frame);

/// The document in front, if it is a script editor.
CaosEditorPanel* GetActiveEditor(const IAppFrame& frame);

/// An empty title becomes "Untitled N". Without `select` the focus stays where it is.
CaosEditorPanel* CreateNewEditor(IAppFrame& frame, const wxString& title, bool select);
/// A new editor with this text, unmodified. Without a classifier its four numbers are -1.
CaosEditorPanel* CreateEditorWithContent(IAppFrame& frame, const wxString& title, const wxString& text, int family,
                                         int genus, int species, int event, bool select);
/// Shows a script as the running game has it, given as game text: in the editor that has that script, or else in a new
/// one. Text that the user has changed stays.
CaosEditorPanel* ShowGameScript(IAppFrame& frame, const ScriptKey& key, const std::string& source, bool select);
/// Replaces the text of an editor that has a script of the running game by what the game has now, given as game text.
/// The caret keeps its place, and the old text comes back with Undo.
void ReplaceByGameScript(IAppFrame& frame, CaosEditorPanel& editor, const std::string& source);
/// The same, but only when the editor shows an older version and the user hasn't changed it.
void BringUpToDate(IAppFrame& frame, CaosEditorPanel& editor, const std::string& source);
/// Shows a script that the user has asked for. What is typed next must not get into it: a text beside the scripts, such
/// as the command line, keeps the keyboard, and when the user has gone on to another script or a field, `show` is told
/// not to bring the script to the front.
void ShowBesideTyping(IAppFrame& frame, const SinceAsked& asked, const std::function<void(bool select)>& show);
/// What an editor shows.
enum class TextKind
{
    Script,
    PlainText,
};
/// A text that belongs to an open document, in an editor of its own in front of the others. The window must show the
/// game that the document is for.
CaosEditorPanel* OpenTextOfDocument(IAppFrame& frame, ScriptOwner& owner, const wxString& title, const wxString& text,
                                    TextKind kind);
/// Closes without asking.
void RemoveEditor(IAppFrame& frame, CaosEditorPanel* editor);

CaosEditorPanel* ActivateEditorByClassifier(IAppFrame& frame, int family, int genus, int species, int event,
                                            ScriptSourceKind kind, bool activate);
CaosEditorPanel* ActivateEditorByPath(IAppFrame& frame, const wxString& path);
void ActivateEditor(IAppFrame& frame, CaosEditorPanel* editor);
/// Whether a text from elsewhere may take the place of a file. Not where the scriptorium's bootstrap folder or an
/// editor shows single scripts of it: the others would be lost. Then `error` says so.
bool MayTakePlaceOfFile(IAppFrame& frame, const wxString& path, wxString& error);
/// Goes to a line (from 0) of an editor and flashes it. With `quiet` an editor in use is left alone.
void GotoAndFlashLine(CaosEditorPanel* editor, int line, bool quiet);

/// Colours and checks all scripts anew, as after a change of the command table.
void ReLexAllEditors(IAppFrame& frame);
void ReindentAllEditors(IAppFrame& frame);
/// @}
