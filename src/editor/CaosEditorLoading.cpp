// How an editor's text is read again from where it came from.

#include "caos/ScriptFormatter.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/Preferences.h"
#include "editor/CaosEditorPanel.h"
#include "editor/Indentation.h"
#include "formats/ContainerFile.h"
#include "ui/IAppFrame.h"

#include <wx/stc/stc.h>

#include <algorithm>
#include <optional>

namespace {

GameVersion GetContainerGame(ContainerKind kind, GameVersion current)
{
    return kind == ContainerKind::Cob1   ? GameVersion::Creatures1
           : kind == ContainerKind::Cob2 ? GameVersion::Creatures2
                                         : current;
}

/// A script of an object or agent file, laid out for reading. Nothing, with an error, when it can't be had.
std::optional<std::string> ReadContainerScript(const ScriptOrigin& origin, IAppFrame& frame, wxString& error)
{
    ContainerFile container;
    if (!container.Open(origin.containerPath)) {
        error = "Reload failed: " + container.error;
        return std::nullopt;
    }
    const auto script = std::ranges::find(container.scripts, origin.containerScriptName, &ContainerScript::key);
    if (script == container.scripts.end()) {
        error = wxString::Format("Reload failed: script '%s' no longer present in '%s'.", origin.containerScriptName,
                                 origin.containerPath);
        return std::nullopt;
    }
    const Preferences& preferences = Preferences::Current();
    const LayoutOptions layout = {.useTabs = preferences.indentUseTabs, .indentComments = preferences.indentComments};
    return ScriptFormatter::ToMultiLine(script->text.utf8_string(), frame.GetSyntax(),
                                        GetContainerGame(container.kind, frame.GetGameVersion()), std::nullopt, layout);
}

} // namespace

std::vector<wxString> CaosEditorPanel::GetSourceFiles() const
{
    return {m_origin.filePath, m_origin.bootstrapPath, m_origin.scriptoriumFile};
}

bool CaosEditorPanel::Reload(wxString& error)
{
    std::optional<std::string> script;
    if (!m_origin.CanReload()) {
        error = "There's no source to reload for this tab.";
    } else if (!m_origin.filePath.empty()) {
        // Said first, so that a change that comes while it is read is noticed.
        m_frame.NoteFileSaved(m_origin.filePath);
        wxString text;
        if (ReadGameTextFile(m_origin.filePath, text, error))
            script = ConvertIndentation(text.utf8_string(), m_text->GetTabWidth(), m_text->GetUseTabs());
        else
            error = FileUtil::OpenFailure(m_origin.filePath, error);
    } else if (!m_origin.containerPath.empty()) {
        script = ReadContainerScript(m_origin, m_frame, error);
    } else {
        error = "Cannot reload: scriptorium panel unavailable.";
    }
    if (!script)
        return false;
    SetContentPreservingCaret(wxString::FromUTF8(*script));
    return true;
}
