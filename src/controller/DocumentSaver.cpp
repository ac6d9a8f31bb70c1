#include "controller/DocumentSaver.h"

#include "core/FileUtil.h"
#include "editor/CaosEditorPanel.h"
#include "ui/CaosHtmlExporter.h"
#include "ui/IAppFrame.h"

#include <wx/filedlg.h>
#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/stc/stc.h>

namespace {

bool HasPlace(const ScriptOrigin& origin)
{
    return origin.owner || !origin.containerPath.empty() || !origin.bootstrapPath.empty() || !origin.filePath.empty();
}

wxString ProposeHtmlName(const CaosEditorPanel& editor)
{
    wxFileName name(editor.GetFilePath().empty() ? editor.GetTitle() : editor.GetFilePath());
    name.SetExt("html");
    return name.GetName().empty() ? "script.html" : name.GetFullName();
}

} // namespace

void DocumentSaver::Save()
{
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (editor && !SaveInPlace(*editor))
        SaveAs();
}

bool DocumentSaver::SaveInPlace(CaosEditorPanel& editor)
{
    if (!HasPlace(editor.Origin()))
        return m_frame.IsScriptoriumBootstrap() && m_frame.SaveNewBootstrapScriptFromEditor(&editor);
    if (!m_frame.ConfirmOverwrite(editor.GetFilePath()))
        return true;
    wxString error;
    if (!editor.SaveToOrigin(error))
        ReportFailedSave(editor, error);
    return true;
}

void DocumentSaver::ReportFailedSave(const CaosEditorPanel& editor, const wxString& error)
{
    const ScriptOrigin& origin = editor.Origin();
    if (origin.owner)
        ShowSaveFailure(editor.GetTitle() + ": " + error);
    else if (!origin.containerPath.empty())
        Report("Failed to save to container: " + error);
    else if (!origin.bootstrapPath.empty())
        Report("Failed to save script back to bootstrap file: " + error);
    else
        ShowSaveFailure("Failed to save file:\n" + origin.filePath + "\n\n" + error);
}

void DocumentSaver::SaveAs()
{
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (!editor)
        return;
    const wxString path = editor->AskForFile();
    if (!path.empty())
        SaveScriptAs(*editor, path);
}

void DocumentSaver::SaveScriptAs(CaosEditorPanel& editor, const wxString& path)
{
    wxString error;
    if (!editor.SaveAsOwnFile(path, error))
        return ShowSaveFailure("Failed to save file:\n" + path + "\n\n" + error);
    m_frame.SetStatusFile(editor.GetStatusSource());
}

void DocumentSaver::SaveAll()
{
    for (int i = 0; i < m_frame.GetEditorCount(); ++i) {
        CaosEditorPanel* editor = m_frame.GetEditorAt(i);
        if (editor && editor->IsModified())
            SaveInPlace(*editor);
    }
}

void DocumentSaver::CloseAll()
{
    for (int i = m_frame.GetEditorCount() - 1; i >= 0; --i) {
        CaosEditorPanel* editor = m_frame.GetEditorAt(i);
        if (!editor)
            continue;
        if (!editor->PromptSaveIfModified())
            return;
        m_frame.RemoveEditor(editor);
    }
}

void DocumentSaver::ExportHtml()
{
    CaosEditorPanel* editor = m_frame.GetActiveEditor();
    if (!editor)
        return;
    if (editor->GetTextControl().GetLength() == 0)
        return Report("Nothing to export: the script is empty.");
    wxFileDialog dialog(m_frame.GetFrame(), "Export as HTML", wxString(), ProposeHtmlName(*editor),
                        "HTML Files (*.html;*.htm)|*.html;*.htm|All Files (*.*)|*.*",
                        wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    if (dialog.ShowModal() == wxID_OK)
        ExportHtml(*editor, dialog.GetPath());
}

void DocumentSaver::ExportHtml(CaosEditorPanel& editor, const wxString& path)
{
    const std::string page =
        CaosHtmlExporter::BuildPage(editor.GetTitle().utf8_string(), editor.BuildHtmlFragmentForExport().utf8_string());
    wxString error;
    if (FileUtil::AtomicWrite(path, FileUtil::AsBytes(page), error))
        m_frame.AppendOutput("Exported HTML to " + path);
    else
        wxMessageBox("Could not write the HTML file.", "Export as HTML", wxOK | wxICON_ERROR, m_frame.GetFrame());
}

void DocumentSaver::ShowSaveFailure(const wxString& text)
{
    wxMessageBox(text, "Save Failed", wxOK | wxICON_ERROR, m_frame.GetFrame());
}

void DocumentSaver::Report(const wxString& error)
{
    m_frame.AppendError(error);
    m_frame.ShowErrorWindow();
}
