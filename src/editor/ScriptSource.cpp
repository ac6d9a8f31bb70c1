#include "editor/ScriptSource.h"

#include "caos/ScriptFormatter.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/Preferences.h"
#include "core/Sha256.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptOwner.h"
#include "editor/ScriptText.h"
#include "formats/ContainerFile.h"
#include "ui/Documents.h"
#include "ui/IAppFrame.h"

#include <algorithm>

namespace {

/// A failed save while closing keeps the question's own title.
SaveFailure FailureOnClosing(const wxString& text)
{
    return {text, "Error"};
}

bool ReloadFromScriptorium(CaosEditorPanel& editor, wxString& error)
{
    error = "Cannot reload: scriptorium panel unavailable.";
    return editor.GetAppFrame().GetServices().ReloadFromScriptorium(editor, error);
}

SaveFailure QuietFailure(const wxString& text)
{
    return {.text = text, .isQuiet = true};
}

} // namespace

bool FileSource::Reload(CaosEditorPanel& editor, wxString& error)
{
    wxString text;
    if (!ReadWatched(editor.GetAppFrame(), m_path, [&] { return ReadGameTextFile(m_path, text, error); })) {
        error = FileUtil::OpenFailure(m_path, error);
        return false;
    }
    editor.SetContentPreservingCaret(wxString::FromUTF8(editor.LayOutFileText(text)));
    return true;
}

bool FileSource::Save(CaosEditorPanel& editor, wxString& error)
{
    return IsAsInFile(editor.GetAppFrame(), editor) || editor.SaveToFile(m_path, error);
}

SaveFailure FileSource::DescribeFailure(const CaosEditorPanel&, const wxString& error, SaveOccasion occasion) const
{
    if (occasion == SaveOccasion::Closing)
        return FailureOnClosing("Failed to save file.\n\n" + error);
    return {"Failed to save file:\n" + m_path + "\n\n" + error};
}

const ContainerScript* ContainerSource::FindIn(const ContainerFile& container) const
{
    const auto script = std::ranges::find(container.scripts, m_script, &ContainerScript::key);
    return script == container.scripts.end() ? nullptr : &*script;
}

bool ContainerSource::Reload(CaosEditorPanel& editor, wxString& error)
{
    ContainerFile container;
    if (!container.Open(m_path)) {
        error = "Reload failed: " + container.error;
        return false;
    }
    const ContainerScript* script = FindIn(container);
    if (!script) {
        error = wxString::Format("Reload failed: script '%s' no longer present in '%s'.", m_script, m_path);
        return false;
    }
    m_text = script->text;
    editor.SetContentPreservingCaret(LayOut(editor.GetAppFrame(), container.kind, script->text));
    return true;
}

wxString ContainerSource::LayOut(IAppFrame& frame, ContainerKind kind, const wxString& script)
{
    const Preferences& preferences = Preferences::Current();
    const LayoutOptions layout = {.useTabs = preferences.indentUseTabs, .indentComments = preferences.indentComments};
    const GameVersion game = GetGame(kind, frame.GetGameVersion());
    return wxString::FromUTF8(
        ScriptFormatter::ToMultiLine(script.utf8_string(), *GetCommands(frame, game), game, std::nullopt, layout));
}

GameVersion ContainerSource::GetGame(ContainerKind kind, GameVersion current)
{
    if (kind == ContainerKind::Cob1)
        return GameVersion::Creatures1;
    if (kind == ContainerKind::Cob2)
        return GameVersion::Creatures2;
    return GameForAgents(current);
}

bool ContainerSource::Save(CaosEditorPanel& editor, wxString& error)
{
    // The text was laid out anew for reading, which is no reason to change the file.
    if (!editor.IsModified())
        return true;
    ContainerFile before;
    const ContainerScript* script = before.Open(m_path) ? FindIn(before) : nullptr;
    if (script && script->text != m_text) {
        m_text = script->text;
        error = "The file now has another version of the script. Save again to replace it, or reload it.";
        return false;
    }
    if (!ContainerFile::SaveScript(m_path, m_script, editor.GetText(), error))
        return false;
    ContainerFile after;
    if (after.Open(m_path) && (script = FindIn(after)))
        m_text = script->text;
    // A document that shows the whole file has to ask whether to read it again.
    editor.SetModified(false);
    return true;
}

SaveFailure ContainerSource::DescribeFailure(const CaosEditorPanel&, const wxString& error, SaveOccasion occasion) const
{
    if (occasion == SaveOccasion::Closing)
        return FailureOnClosing("Failed to save script to container: " + error);
    return QuietFailure("Failed to save to container: " + error);
}

wxString DocumentSource::GetLabel() const
{
    return m_owner.GetOwnerPath();
}

bool DocumentSource::Reload(CaosEditorPanel&, wxString& error)
{
    error = "There's no source to reload for this tab.";
    return false;
}

bool DocumentSource::Save(CaosEditorPanel& editor, wxString& error)
{
    // The text was laid out anew for reading, which is no reason to change the document.
    return !editor.IsModified() || editor.FlushToOwner(error);
}

SaveFailure DocumentSource::DescribeFailure(const CaosEditorPanel& editor, const wxString& error, SaveOccasion) const
{
    return {editor.GetTitle() + ": " + error};
}

void DocumentSource::OnEdited() const
{
    m_owner.OnScriptEdited();
}

void DocumentSource::OnLeft(CaosEditorPanel& editor) const
{
    m_owner.NotifyDependentClosed(editor);
}

std::unique_ptr<BootstrapSource> BootstrapSource::FromDigest(const wxString& path, const std::string& digest)
{
    auto source = std::make_unique<BootstrapSource>(path, "");
    source->m_digest = digest;
    return source;
}

bool BootstrapSource::IsLastKnown(const std::string& script) const
{
    return Sha256(FileUtil::AsBytes(script)) == m_digest;
}

void BootstrapSource::SetScript(const std::string& script)
{
    m_digest = Sha256(FileUtil::AsBytes(script));
}

bool BootstrapSource::Reload(CaosEditorPanel& editor, wxString& error)
{
    if (!ReloadFromScriptorium(editor, error))
        return false;
    SetScript(editor.GetTextBytes());
    return true;
}

bool BootstrapSource::Save(CaosEditorPanel& editor, wxString& error)
{
    error = "The Scriptorium isn't available.";
    return editor.GetAppFrame().GetServices().SaveBootstrapScriptFromEditor(editor, error);
}

SaveFailure BootstrapSource::DescribeFailure(const CaosEditorPanel&, const wxString& error, SaveOccasion occasion) const
{
    if (occasion == SaveOccasion::Closing)
        return FailureOnClosing("Failed to save script back to bootstrap file.\n\n" + error);
    return QuietFailure("Failed to save script back to bootstrap file: " + error);
}

bool DumpSource::Reload(CaosEditorPanel& editor, wxString& error)
{
    return ReloadFromScriptorium(editor, error);
}

bool DumpSource::Save(CaosEditorPanel&, wxString& error)
{
    error = "Scripts can't be saved back to an exported scriptorium.";
    return false;
}

SaveFailure DumpSource::DescribeFailure(const CaosEditorPanel&, const wxString& error, SaveOccasion) const
{
    return {error};
}
