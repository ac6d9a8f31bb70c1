#include "controller/DocumentOpener.h"

#include "core/FileUtil.h"
#include "core/GameText.h"
#include "core/Preferences.h"
#include "editor/AutoRecovery.h"
#include "editor/CaosEditorPanel.h"
#include "editor/EditorAutosave.h"
#include "ui/IAppFrame.h"
#include "ui/MenuBuilder.h"

#include <wx/filedlg.h>
#include <wx/filename.h>
#include <wx/frame.h>

#include <optional>

namespace {

struct FileType
{
    const char* extension;
    DocumentKind kind;
};

constexpr FileType kFileTypes[] = {
    {"patch", DocumentKind::Patch},   {"c2ob", DocumentKind::C2Object},    {"cob", DocumentKind::Cob},
    {"rcb", DocumentKind::Cob},       {"agent", DocumentKind::Agent},      {"agents", DocumentKind::Agent},
    {"ceagent", DocumentKind::Agent}, {"seamonkeys", DocumentKind::Agent}, {"pray", DocumentKind::Agent},
    {"ceshad", DocumentKind::Shader}, {"glsl", DocumentKind::Shader},      {"frag", DocumentKind::Shader},
};

constexpr char kOpenFilter[] =
    "Creatures Files (*.cos;*.cob;*.rcb;*.agent;*.agents;*.ceagent;*.seamonkeys;*.pray;*.c2ob;*.ceshad;*.glsl;*.frag;"
    "*.patch)|*.cos;*.cob;*.rcb;*.agent;*.agents;*.ceagent;*.seamonkeys;*.pray;*.c2ob;*.ceshad;*.glsl;*.frag;*.patch"
    "|Creatures Object Scripts (*.cos)|*.cos"
    "|COB Files (*.cob;*.rcb)|*.cob;*.rcb"
    "|Agent Files (*.agent;*.agents;*.ceagent;*.pray)|*.agent;*.agents;*.ceagent;*.pray"
    "|Sea-Monkeys Agents (*.seamonkeys)|*.seamonkeys"
    "|C2 Exported Objects (*.c2ob)|*.c2ob"
    "|Shaders (*.ceshad;*.glsl;*.frag)|*.ceshad;*.glsl;*.frag"
    "|World Patches (*.patch)|*.patch"
    "|All Files (*.*)|*.*";

wxString GetName(const wxString& path)
{
    return wxFileName(path).GetFullName();
}

/// A script's text from before a crash, and the copy that holds it.
struct RecoveredScript
{
    wxString text;
    wxString copy;
};

/// Offers each copy until the user wants one.
std::optional<RecoveredScript> OfferRecovery(IAppFrame& frame, const wxString& path)
{
    if (!Preferences::Current().autoRecovery)
        return std::nullopt;
    for (const AutoRecovery::RecoveryInfo& info : AutoRecovery::FindNamedRecoveries(path)) {
        const wxString what = "the unsaved changes to \"" + GetName(path) + "\"";
        if (!AutoRecovery::AskToRecover(frame.GetFrame(), what, "Recover Unsaved Changes", info))
            continue;
        RecoveredScript recovered{wxString(), info.basePath};
        wxString error;
        if (AutoRecovery::ReadText(info, recovered.text, error))
            return recovered;
        frame.AppendError("Couldn't recover unsaved changes to '" + path +
                          "'. Opening the last saved file. Recovery error: " + error + ".");
        frame.ShowErrorWindow();
    }
    return std::nullopt;
}

} // namespace

DocumentKind GetDocumentKind(const wxString& path)
{
    const wxString extension = wxFileName(path).GetExt().Lower();
    for (const FileType& type : kFileTypes) {
        if (extension == type.extension)
            return type.kind;
    }
    return DocumentKind::Script;
}

void DocumentOpener::Open(const wxString& path)
{
    const wxString fullPath = FileUtil::AbsolutePath(path);
    if (ActivateOpen(fullPath))
        return;
    const DocumentKind kind = GetDocumentKind(fullPath);
    if (kind == DocumentKind::Script)
        OpenScript(fullPath);
    else
        OpenInOwnEditor(kind, fullPath);
}

bool DocumentOpener::ActivateOpen(const wxString& path)
{
    return m_frame.ActivateEditorByPath(path) || m_frame.ActivateCobEditorByPath(path) ||
           m_frame.ActivateAgentEditorByPath(path) || m_frame.ActivateShaderEditorByPath(path) ||
           m_frame.ActivatePatchEditorByPath(path);
}

void DocumentOpener::OpenScript(const wxString& path)
{
    const std::optional<RecoveredScript> recovered = OfferRecovery(m_frame, path);
    wxString saved;
    wxString error;
    m_frame.NoteFileSaved(path);
    // What was recovered doesn't need the file any more.
    const bool isSaved = ReadGameTextFile(path, saved, error);
    if (!isSaved && !recovered)
        return Report("Failed to open: " + path);
    CaosEditorPanel* editor = m_frame.CreateNewEditor(GetName(path), true);
    if (!editor)
        return;
    editor->Origin().filePath = path;
    editor->LoadFileText(saved);
    if (recovered) {
        // As an edit of the saved text, so that undoing it leads back there.
        editor->SetContent(recovered->text, isSaved);
        editor->SetModified(true);
        editor->Autosave().Adopt(recovered->copy);
    }
    Remember(path);
}

void DocumentOpener::OpenInOwnEditor(DocumentKind kind, const wxString& path)
{
    const auto expect = [this](const void* editor, const char* name) {
        if (!editor)
            Report(wxString::Format("Failed to create %s editor", name));
    };
    const wxString title = GetName(path);
    switch (kind) {
    case DocumentKind::Patch:
        return expect(m_frame.CreateNewPatchEditor(title), "patch");
    case DocumentKind::Cob:
        return expect(m_frame.CreateNewCobEditor(title), "COB");
    case DocumentKind::Agent:
        return expect(m_frame.CreateNewAgentEditor(title), "Agent");
    case DocumentKind::Shader:
        return expect(m_frame.CreateNewShaderEditor(), "shader");
    default:
        return expect(nullptr, "C2 object");
    }
}

void DocumentOpener::AskAndOpen()
{
    wxFileDialog dialog(m_frame.GetFrame(), "Open File", wxString(), wxString(), kOpenFilter,
                        wxFD_OPEN | wxFD_FILE_MUST_EXIST | wxFD_MULTIPLE);
    if (dialog.ShowModal() != wxID_OK)
        return;
    wxArrayString paths;
    dialog.GetPaths(paths);
    for (const wxString& path : paths)
        m_frame.OpenFile(path);
}

void DocumentOpener::Remember(const wxString& path)
{
    Preferences& preferences = Preferences::Current();
    preferences.AddRecentFile(path);
    preferences.Save();
    if (wxMenuBar* bar = m_frame.GetFrame()->GetMenuBar())
        MenuBuilder::UpdateRecentFilesMenu(bar, preferences.recentFiles);
}

void DocumentOpener::Report(const wxString& error)
{
    m_frame.AppendError(error);
    m_frame.ShowErrorWindow();
}
