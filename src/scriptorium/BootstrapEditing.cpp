#include "scriptorium/BootstrapEditing.h"

#include "core/FileUtil.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptText.h"
#include "scriptorium/BootstrapFile.h"
#include "scriptorium/BootstrapFolder.h"
#include "scriptorium/ScriptoriumPanel.h"
#include "scriptorium/ScriptsOfFile.h"
#include "ui/Documents.h"
#include "ui/FileDialogs.h"

#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <utility>

namespace {

ScriptoriumPanel* FindBootstrapPanel(const IAppFrame& frame)
{
    auto* panel = FindPane<ScriptoriumPanel>(frame);
    return panel && panel->GetSource() == ScriptoriumSource::BootstrapDirectory ? panel : nullptr;
}

void Show(ScriptoriumPanel& panel, ScriptLibrary library)
{
    if (library != panel.GetLibrary())
        panel.ShowLibrary(ScriptoriumSource::BootstrapDirectory, panel.GetSourcePath(), std::move(library));
}

/// Shows what a file has now. Scripts that later files define as well stay theirs.
void ShowFile(ScriptoriumPanel& panel, const BootstrapFile& file)
{
    ScriptLibrary library = panel.GetLibrary();
    ScriptLibrary scripts = file.GetScripts();
    const bool hasLost = std::ranges::any_of(library, [&](const auto& entry) {
        return entry.second.file == file.GetPath() && !scripts.contains(entry.first);
    });
    if (hasLost) {
        // Other files may define them, too.
        Show(panel, ReadBootstrapFolder(panel.GetSourcePath()));
        return;
    }
    for (auto& [key, script] : scripts) {
        LibraryScript& known = library[key];
        if (known.file.empty() || known.file == file.GetPath())
            known = std::move(script);
    }
    Show(panel, std::move(library));
}

/// To be called after a change to a file. An editor that has all of the file still has to hear of it.
void NoteChange(IAppFrame& frame, const wxString& path)
{
    if (!FindDocument(frame, path))
        frame.NoteFileSaved(path);
    frame.GetServices().InvalidateSearchCaches();
}

bool Read(BootstrapFile& file, wxString& error)
{
    if (file.Read(error))
        return true;
    error = "Couldn't read " + file.GetPath() + ".";
    return false;
}

/// The script as its file has it now.
std::optional<std::string> ReadNow(BootstrapFile& file, const ScriptKey& key, wxString& error)
{
    if (!Read(file, error))
        return std::nullopt;
    std::optional<std::string> script = file.FindScript(key);
    if (!script)
        error = file.GetPath() + " no longer contains this script.";
    return script;
}

/// The key that a text says. Nothing when it can't take a script's place in a file.
std::optional<ScriptKey> ReadKey(const std::string& text, wxString& error)
{
    const std::optional<ScriptKey> key = FindOnlyScript(text);
    if (!key)
        error = FindScriptBlocks(text).empty() ? "The script has no scrp line."
                                               : "Only one script can be saved back to a bootstrap file.";
    return key;
}

wxString GetNews(const BootstrapFile& file)
{
    return "'" + wxFileName(file.GetPath()).GetFullName() + "' has another version of this script now.";
}

bool ConfirmOverwrite(IAppFrame& frame, const BootstrapFile& file)
{
    return wxMessageBox(GetNews(file) + "\n\nOverwrite it and lose the changes made outside?",
                        "Overwrite Changes on Disk", wxYES_NO | wxNO_DEFAULT | wxICON_WARNING,
                        frame.GetFrame()) == wxYES;
}

/// Whether the user wants a script replaced by a text that begins like another one. That may be the start of a new one.
bool ConfirmNumbers(IAppFrame& frame, const BootstrapFile& file, const ScriptKey& key, const ScriptKey& newKey)
{
    return newKey == key ||
           wxMessageBox("This is script " + ToString(key) + " in '" + wxFileName(file.GetPath()).GetFullName() +
                            "', but its first line says " + ToString(newKey) + ".\n\nReplace script " + ToString(key) +
                            " and keep its numbers?",
                        "Replace Script", wxYES_NO | wxNO_DEFAULT | wxICON_WARNING, frame.GetFrame()) == wxYES;
}

/// After saving, the editor shows what the file has: its own numbers, and comments that now belong to the script.
void ShowSaved(CaosEditorPanel& editor, const std::string& script)
{
    if (editor.GetTextBytes() != script)
        editor.SetContentPreservingCaret(wxString::FromUTF8(script));
    editor.SetModified(false);
}

} // namespace

bool IsInBootstrapFolder(const IAppFrame& frame, const wxString& path)
{
    const ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    return panel && std::ranges::any_of(FindBootstrapFiles(panel->GetSourcePath()),
                                        [&](const wxString& file) { return FileUtil::IsSameFile(file, path); });
}

bool RereadBootstrapFile(IAppFrame& frame, const ScriptKey& key)
{
    ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    if (!panel || !panel->GetLibrary().contains(key))
        return false;
    BootstrapFile file(panel->GetLibrary().at(key).file);
    wxString ignored;
    if (!file.Read(ignored))
        return false;
    ShowFile(*panel, file);
    return true;
}

bool RemoveBootstrapScript(IAppFrame& frame, const ScriptKey& key, wxString& error)
{
    ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    if (!panel || !panel->GetLibrary().contains(key)) {
        error = "The Scriptorium's bootstrap files no longer contain this script.";
        return false;
    }
    const LibraryScript known = panel->GetLibrary().at(key);
    BootstrapFile file(known.file);
    const std::optional<std::string> script = ReadNow(file, key, error);
    if (!script)
        return false;
    if (*script != known.text) {
        ShowFile(*panel, file);
        error = GetNews(file) + " Have a look at it first.";
        return false;
    }
    if (!file.Remove(key, error))
        return false;
    NoteChange(frame, file.GetPath());
    ShowFile(*panel, file);
    return true;
}

bool SaveBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor, wxString& error)
{
    auto* source = editor.Origin().GetSourceAs<BootstrapSource>();
    const std::optional<ScriptKey> key = editor.Origin().GetKey();
    if (!source || !key) {
        error = "The Scriptorium isn't available.";
        return false;
    }
    if (!editor.IsModified())
        return true;
    editor.FinishTyping();
    const std::string text = editor.GetTextBytes();
    const std::optional<ScriptKey> newKey = ReadKey(text, error);
    if (!newKey)
        return false;

    BootstrapFile file(source->GetLabel());
    const std::optional<std::string> old = ReadNow(file, *key, error);
    if (!old)
        return false;
    if (!source->IsLastKnown(*old) && !ConfirmOverwrite(frame, file)) {
        error = GetNews(file);
        return false;
    }
    if (!ConfirmNumbers(frame, file, *key, *newKey)) {
        error = "The file still has script " + ToString(*key) + " as it was. To add script " + ToString(*newKey) +
                " beside it, copy the text into a new tab.";
        return false;
    }
    if (!file.Replace(*key, text, error))
        return false;

    const std::string saved = file.FindScript(*key).value_or(text);
    source->SetScript(saved);
    ShowSaved(editor, saved);
    NoteChange(frame, file.GetPath());
    ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    if (panel && panel->GetLibrary().contains(*key) && panel->GetLibrary().at(*key).file == file.GetPath())
        ShowFile(*panel, file);
    return true;
}

bool SaveNewBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor)
{
    const ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    const std::optional<ScriptKey> key = FindOnlyScript(editor.GetTextBytes());
    if (!panel || !key)
        return false;
    const wxString chosen =
        AskForFileToExtend(frame.GetFrame(), "Save Bootstrap Script to File", panel->GetSourcePath(),
                           "CAOS Scripts (*.cos)|*.cos|All Files (*.*)|*.*");
    if (chosen.empty())
        return true;
    wxFileName path(chosen);
    if (!path.HasExt())
        path.SetExt("cos"); // The game runs no others.
    wxString error;
    if (!AddBootstrapScript(frame, editor, path.GetFullPath(), error))
        wxMessageBox("Could not add script " + ToString(*key) + ".\n" + error, "Save Bootstrap Script",
                     wxOK | wxICON_ERROR, frame.GetFrame());
    return true;
}

bool AddBootstrapScript(IAppFrame& frame, CaosEditorPanel& editor, const wxString& path, wxString& error)
{
    editor.FinishTyping();
    const std::string text = editor.GetTextBytes();
    const std::optional<ScriptKey> key = FindOnlyScript(text);
    ScriptoriumPanel* panel = FindBootstrapPanel(frame);
    if (!panel || !key) {
        error = panel ? "The script has no scrp line." : "The Scriptorium isn't available.";
        return false;
    }
    if (panel->GetLibrary().contains(*key)) {
        error = "The bootstrap already has this script.";
        return false;
    }
    BootstrapFile file(path);
    std::error_code ignored;
    if (std::filesystem::exists(FileUtil::ToNativePath(path), ignored) && !Read(file, error))
        return false;
    if (file.FindScript(*key)) {
        error = path + " already has this script.";
        return false;
    }
    if (!file.Add(text, error))
        return false;

    const std::string saved = file.FindScript(*key).value_or(text);
    editor.Origin().SetSource(std::make_unique<BootstrapSource>(path, saved));
    editor.Origin().SetKey(key);
    editor.SetTitle(ScriptTitle(frame, *key));
    ShowSaved(editor, saved);
    NoteChange(frame, path);
    ShowFile(*panel, file);
    return true;
}
