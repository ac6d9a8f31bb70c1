// How a patch comes from its file and recovery copies, and gets back there.

#include "caos/ClassifierNames.h"
#include "core/FileUtil.h"
#include "core/GameText.h"
#include "patches/PatchEditorPanel.h"
#include "patches/PatchForm.h"
#include "patches/core/PatchFolder.h"
#include "toolkit/FileDialogs.h"
#include "toolkit/StyledText.h"
#include "toolkit/TextView.h"
#include "ui/Documents.h"

#include <wx/filename.h>
#include <wx/frame.h>
#include <wx/msgdlg.h>

#include <algorithm>

namespace {

constexpr char kTitle[] = "Patch Editor";

/// The folder of the patch that was last opened or saved.
wxString& LastFolder()
{
    static wxString folder;
    return folder;
}

wxString FolderOf(const wxString& path)
{
    return wxFileName(path).GetPath();
}

bool AskToSaveAnyway(wxWindow* parent, const wxString& reasons)
{
    wxMessageDialog dialog(parent, reasons + "\n\nSave it anyway?", kTitle, wxYES_NO | wxNO_DEFAULT | wxICON_WARNING);
    dialog.SetYesNoLabels("&Save Anyway", "&Cancel");
    return dialog.ShowModal() == wxID_YES;
}

} // namespace

bool PatchEditorPanel::Read(const wxString& path, wxString& error)
{
    std::vector<std::uint8_t> bytes;
    if (!FileUtil::ReadFile(path, bytes, error, kMaxTextFileSize))
        return false;
    LastFolder() = FolderOf(path);
    SetText(std::string(FileUtil::AsText(bytes)), false);
    return true;
}

bool PatchEditorPanel::Load(const wxString& path, wxString& error)
{
    // The file is the patch's place even when only a recovery copy can be had.
    m_filePath = path;
    if (Read(path, error))
        return true;
    error = wxString::Format("Failed to open patch '%s': %s", path, error);
    return false;
}

bool PatchEditorPanel::Reload(wxString& error)
{
    if (m_filePath.empty()) {
        error = "Cannot reload: patch has not been saved to disk.";
        return false;
    }
    return ReadWatched(m_frame, m_filePath, [&] { return Read(m_filePath, error); });
}

void PatchEditorPanel::SetModified(bool modified)
{
    if (modified)
        m_autosave->OnChanged();
    else
        m_autosave->OnSaved();
    if (std::exchange(m_isModified, modified) != modified)
        m_frame.OnDocumentChanged(*this);
}

std::optional<AutoRecovery::Content> PatchEditorPanel::GetRecoveryContent()
{
    std::string text = m_fileText;
    if (IsTextPageShown()) {
        // What the games can't store is kept as UTF-8.
        const std::string typed = StyledText::GetBytes(*m_textView);
        if (!EncodeGameText(wxString::FromUTF8(typed.data(), typed.size()), text))
            text = "\xEF\xBB\xBF" + typed;
    }
    return AutoRecovery::Content{.bytes = std::move(text),
                                 .documentPath = m_filePath,
                                 .displayName = GetCaption(),
                                 .kind = "Patch",
                                 .prefix = "patch_",
                                 .number = m_number};
}

bool PatchEditorPanel::Recover(const AutoRecovery::RecoveryInfo& copy, wxString& error)
{
    std::vector<std::uint8_t> bytes;
    if (!FileUtil::ReadFile(copy.GetDataPath(), bytes, error))
        return false;
    const std::string_view text = FileUtil::AsText(bytes);
    if (text.starts_with("\xEF\xBB\xBF")) {
        ShowPage(true);
        m_textView->ShowText(DecodeGameTextFile(text));
    } else {
        SetText(std::string(text), true);
    }
    SetModified(true);
    m_autosave->Adopt(copy);
    return true;
}

bool PatchEditorPanel::Save(SaveFailure& failure)
{
    failure.title = kTitle;
    return TakePage() && WriteTo(m_filePath, failure.text);
}

void PatchEditorPanel::SaveAs()
{
    AskAndSave();
}

bool PatchEditorPanel::AskAndSave()
{
    if (!TakePage())
        return false;
    const wxString folder = m_filePath.empty() ? LastFolder() : FolderOf(m_filePath);
    const wxString name = m_filePath.empty() ? ProposeName(folder) : GetCaption();
    const wxString path = AskForSaveFile(m_frame.GetFrame(), "Save Patch As", folder, name,
                                         "World Patches (*.patch)|*.patch", NewName::KeepsAny);
    return !path.empty() && SaveOrReport(path);
}

wxString PatchEditorPanel::ProposeName(const wxString& folder) const
{
    wxString name = PatchFolder::Slug(DecodeGameText(m_patch.metadata.title));
    const std::optional<ScriptKey> key =
        m_patch.ops.empty() ? std::nullopt : ParseScriptKey(m_patch.ops.front().classifier);
    if (name.empty() && key) {
        const ClassifierNames& names = m_frame.GetClassifierNames();
        name = PatchFolder::Slug(wxString::FromUTF8(names.GetSpeciesName(key->family, key->genus, key->species)));
    }
    if (name.empty() && !m_patch.cobEdits.empty())
        name = PatchFolder::Slug(DecodeGameText(m_patch.cobEdits.front().agentName));
    if (name.empty())
        name = "patch";
    if (!folder.empty() && PatchFolder::IsPatchFolder(folder))
        name = PatchFolder::NextNumber(PatchFolder::ReadFolder(folder)) + "_" + name;
    return name + ".patch";
}

bool PatchEditorPanel::WriteTo(const wxString& path, wxString& error)
{
    if (IsInAnotherTab(m_frame, *this, path, error) || !MaySaveErrors() || !MaySaveClashes(path))
        return false;
    if (!FileUtil::AtomicWrite(path, FileUtil::AsBytes(m_fileText), error)) {
        error = "Couldn't save the patch: " + error;
        return false;
    }
    m_frame.NoteFileSaved(path);
    m_filePath = path;
    LastFolder() = FolderOf(path);
    SetModified(false);
    m_frame.OnDocumentChanged(*this);
    return true;
}

bool PatchEditorPanel::MaySaveErrors()
{
    if (m_patch.errors.empty())
        return true;
    constexpr std::size_t kMostShown = 15;
    wxString reasons = "The launcher will skip this patch because it contains errors.\n";
    for (std::size_t i = 0; i < std::min(m_patch.errors.size(), kMostShown); ++i)
        reasons += "\n" + DecodeGameText(m_patch.errors[i]);
    if (m_patch.errors.size() > kMostShown)
        reasons += wxString::Format("\n... and %zu more", m_patch.errors.size() - kMostShown);
    return AskToSaveAnyway(m_frame.GetFrame(), reasons);
}

bool PatchEditorPanel::MaySaveClashes(const wxString& path)
{
    const wxFileName file(path);
    if (!PatchFolder::IsPatchFolder(file.GetPath()))
        return true;
    const std::vector<wxString> clashes =
        PatchFolder::FindClashes(file.GetFullName().utf8_string(), m_patch, m_checker.Get().gameScripts,
                                 PatchFolder::ReadFolder(file.GetPath()));
    if (clashes.empty())
        return true;
    wxString reasons = "In this World Patches folder:\n";
    for (const wxString& clash : clashes)
        reasons += "\n- " + clash;
    return AskToSaveAnyway(m_frame.GetFrame(), reasons);
}

bool PatchEditorPanel::SaveOrReport(const wxString& path)
{
    wxString error;
    if (WriteTo(path, error))
        return true;
    if (!error.empty())
        wxMessageBox(error, kTitle, wxOK | wxICON_ERROR, m_frame.GetFrame());
    return false;
}

bool PatchEditorPanel::PromptSaveIfModified()
{
    if (!m_isModified)
        return true;
    wxMessageDialog dialog(m_frame.GetFrame(), "Save changes to " + GetCaption() + " before closing?", kTitle,
                           wxYES_NO | wxCANCEL | wxICON_QUESTION);
    dialog.SetYesNoCancelLabels("&Save", "&Don't Save", "Cancel");
    const int answer = dialog.ShowModal();
    m_autosave->SetDeclined(answer == wxID_NO);
    if (answer != wxID_YES)
        return answer == wxID_NO;
    return m_filePath.empty() ? AskAndSave()
                              : TakePage() && m_frame.ConfirmOverwrite(m_filePath) && SaveOrReport(m_filePath);
}
