#pragma once

#include "scriptorium/ScriptLibrary.h"
#include "ui/Pane.h"

#include <functional>
#include <utility>

/// Where the scripts in the tree come from.
enum class ScriptoriumSource : int
{
    RunningEngine,
    File,               ///< a dump of a game
    BootstrapDirectory, ///< the folder of scripts that a game runs when a world begins
};

/// What can be done with the files whose scripts are shown. Each function ends with `ShowLibrary` when the scripts are
/// no longer the same.
struct LibraryFiles
{
    /// Reads the dump or the folder again.
    std::function<void()> refresh;
    /// Reads the file of one script again, before that is shown.
    std::function<void(const ScriptKey& key)> reread;
    /// Removes a script from its file. False, with an error to show, when that fails. Empty for files that are only
    /// read.
    std::function<bool(const ScriptKey& key, wxString& error)> remove;
};

/// The tree of a game's scripts: those of the running game, level by level, or those of files.
class ScriptoriumPanel : public Pane
{
public:
    ScriptoriumPanel(wxWindow* parent, IAppFrame& frame);

    ScriptoriumSource GetSource() const { return m_source; }
    /// The dump file or the bootstrap folder; empty for the running game.
    const wxString& GetSourcePath() const { return m_sourcePath; }
    /// The scripts of the files; empty for the running game.
    const ScriptLibrary& GetLibrary() const { return m_library; }

    /// Says who looks after the files. To be called before `ShowLibrary`.
    void SetFiles(LibraryFiles files) { m_files = std::move(files); }

    /// Shows the scripts of a dump file or a bootstrap folder. What is unfolded and selected stays when the same file
    /// or folder is shown anew.
    void ShowLibrary(ScriptoriumSource source, const wxString& path, ScriptLibrary library);

    /// Shows the running game again. Without `autoLoad` its scripts come with the next refresh.
    void GoOnline(bool autoLoad);

    /// Opens a script of what is shown in an editor, or brings the editor that has it to the front, and puts the caret
    /// on a line (from 0); -1 leaves the caret alone. A script of the running game comes a little later.
    void OpenScript(const ScriptKey& key, int line);

    /// Selects a script, or its species when the event is -1, as soon as the tree has it.
    void NavigateToClassifier(int family, int genus, int species, int event);

    void ApplyTheme(const ThemeColors& colours) override;

private:
    IAppFrame& m_frame;
    ScriptoriumSource m_source = ScriptoriumSource::RunningEngine;
    wxString m_sourcePath;
    ScriptLibrary m_library;
    LibraryFiles m_files;
};
