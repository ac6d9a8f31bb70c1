// How an editor's text leaves it: into files, documents and the clipboard.

#include "caos/ScriptFormatter.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "editor/AutoIndent.h"
#include "editor/CaosEditorPanel.h"
#include "editor/ScriptOwner.h"
#include "formats/ContainerFile.h"
#include "ui/CaosHtmlExporter.h"
#include "ui/DocumentAutosave.h"
#include "ui/StyledText.h"

#include <wx/clipbrd.h>
#include <wx/filedlg.h>
#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>
#include <wx/stc/stc.h>

namespace {

void CopyToClipboard(const wxString& text)
{
    if (text.empty())
        return;
    wxClipboardLocker clipboard;
    if (!!clipboard)
        wxTheClipboard->SetData(new wxTextDataObject(text));
}

/// Two editors of one file would overwrite each other's work.
bool HasAnotherEditor(const IAppFrame& frame, const CaosEditorPanel& editor, const wxString& path)
{
    for (int i = 0; i < frame.GetEditorCount(); ++i) {
        const CaosEditorPanel* other = frame.GetEditorAt(i);
        if (other && other != &editor && other->GetFilePath() == path)
            return true;
    }
    return false;
}

} // namespace

bool CaosEditorPanel::NeedsSaving() const
{
    return IsModified() && !m_origin.owner;
}

std::optional<AutoRecovery::Content> CaosEditorPanel::GetRecoveryContent()
{
    return AutoRecovery::Content{
        .bytes = GetTextBytes(), .documentPath = GetFilePath(), .displayName = m_title, .number = m_number};
}

bool CaosEditorPanel::SaveToFile(const wxString& path, wxString& error)
{
    if (path != m_origin.filePath && HasAnotherEditor(m_frame, *this, path)) {
        error = "The file is open in another tab.";
        return false;
    }
    m_autoIndent->Finish(); // Afterwards it would change what was just saved.
    const std::string text = ScriptFormatter::ToCRLF(GetTextBytes());
    if (!WriteGameTextFile(path, FileUtil::DecodeUtf8OrLatin1(text.data(), text.size()), error))
        return false;
    m_frame.NoteFileSaved(path);
    m_origin.filePath = path;
    SetModified(false);
    return true;
}

bool CaosEditorPanel::SaveAsOwnFile(const wxString& path, wxString& error)
{
    if (!SaveToFile(path, error))
        return false;
    LeaveOwner();
    m_origin.BecomeFile(path);
    m_title = wxFileName(path).GetFullName();
    m_frame.OnEditorTitleChanged(this, m_title);
    return true;
}

bool CaosEditorPanel::FlushToOwner(wxString& error)
{
    if (m_origin.owner && !m_origin.owner->TakeScript(*this, GetText(), error))
        return false;
    SetModified(false);
    return true;
}

void CaosEditorPanel::LeaveOwner()
{
    if (ScriptOwner* owner = std::exchange(m_origin.owner, nullptr))
        owner->NotifyDependentClosed(*this);
}

bool CaosEditorPanel::SaveToOrigin(wxString& error)
{
    if (m_origin.owner)
        return FlushToOwner(error);
    if (!m_origin.containerPath.empty()) {
        if (!ContainerFile::SaveScript(m_origin.containerPath, m_origin.containerScriptName, GetText(), error))
            return false;
        m_frame.NoteFileSaved(m_origin.containerPath);
        SetModified(false);
        return true;
    }
    if (!m_origin.bootstrapPath.empty())
        return m_frame.SaveBootstrapScriptFromEditor(this, error);
    return !m_origin.filePath.empty() && SaveToFile(m_origin.filePath, error);
}

bool CaosEditorPanel::PromptSaveIfModified()
{
    if (!IsModified())
        return true;
    const int answer = wxMessageBox(wxString::Format("Save changes to '%s'?", m_title), "Kestrix",
                                    wxYES_NO | wxCANCEL | wxICON_QUESTION, m_frame.GetFrame());
    m_autosave->SetDeclined(answer == wxNO);
    if (answer != wxYES)
        return answer == wxNO;
    if (!m_frame.ConfirmOverwrite(m_origin.filePath))
        return false;

    wxString error;
    if (SaveToOrigin(error))
        return true;
    if (m_origin.owner) {
        wxMessageBox(m_title + ": " + error, "Save Failed", wxOK | wxICON_ERROR, m_frame.GetFrame());
    } else if (!m_origin.containerPath.empty()) {
        wxMessageBox("Failed to save script to container: " + error, "Error", wxOK | wxICON_ERROR, m_frame.GetFrame());
    } else if (!m_origin.bootstrapPath.empty()) {
        wxMessageBox("Failed to save script back to bootstrap file.\n\n" + error, "Error", wxOK | wxICON_ERROR,
                     m_frame.GetFrame());
    } else if (!m_origin.filePath.empty()) {
        wxMessageBox("Failed to save file.\n\n" + error, "Error", wxOK | wxICON_ERROR, m_frame.GetFrame());
    } else {
        return AskAndSaveToFile();
    }
    return false;
}

wxString CaosEditorPanel::AskForFile()
{
    wxFileDialog dialog(m_frame.GetFrame(), "Save CAOS Script", wxString(), m_title,
                        "CAOS Scripts (*.cos)|*.cos|All Files (*.*)|*.*", wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    return dialog.ShowModal() == wxID_OK ? dialog.GetPath() : wxString();
}

bool CaosEditorPanel::AskAndSaveToFile()
{
    const wxString path = AskForFile();
    if (path.empty())
        return false;
    wxString error;
    if (SaveAsOwnFile(path, error))
        return true;
    wxMessageBox("Failed to save file.\n\n" + error, "Error", wxOK | wxICON_ERROR, m_frame.GetFrame());
    return false;
}

void CaosEditorPanel::CopyAsSingleLine()
{
    CopyToClipboard(wxString::FromUTF8(ScriptFormatter::Flatten(StyledText::GetSelectionOrAll(*m_text), " ", true)));
}

wxString CaosEditorPanel::BuildHtmlFragmentForExport()
{
    const bool hasSelection = !m_text->GetSelectionEmpty();
    const int start = hasSelection ? m_text->GetSelectionStart() : 0;
    const int end = hasSelection ? m_text->GetSelectionEnd() : m_text->GetLength();
    if (m_text->GetEndStyled() < end)
        m_text->Colourise(m_text->GetEndStyled(), end);
    return wxString::FromUTF8(CaosHtmlExporter::BuildFragment(m_text, start, end));
}

void CaosEditorPanel::CopyAsHtml()
{
    CopyToClipboard(BuildHtmlFragmentForExport());
}
