#include "ui/SaveFileDialog.h"

#include "core/FileUtil.h"
#include "core/GameText.h"

#include <wx/filedlg.h>
#include <wx/filename.h>
#include <wx/msgdlg.h>
#include <wx/tokenzr.h>

#include <algorithm>

namespace {

/// The extension of a pattern such as "*.cos;*.txt", the first of several; empty for all files.
wxString FirstExtension(const wxString& pattern)
{
    const wxString extension = pattern.BeforeFirst(';').AfterLast('.');
    return extension == "*" ? wxString() : extension;
}

bool HasExtensionOf(const wxString& path, const wxString& pattern)
{
    const wxArrayString endings = wxStringTokenize(pattern, ";");
    return std::ranges::any_of(endings, [&](const wxString& ending) {
        return !ending.EndsWith("*") && path.Lower().EndsWith(ending.AfterFirst('*').Lower());
    });
}

} // namespace

bool MayReplace(wxWindow* parent, const wxString& title, const wxString& path)
{
    return !wxFileExists(path) ||
           wxMessageBox("'" + wxFileName(path).GetFullName() + "' already exists. Do you want to replace it?", title,
                        wxYES_NO | wxNO_DEFAULT | wxICON_WARNING, parent) == wxYES;
}

wxString AddExtension(const wxString& path, const wxString& filters, int filter)
{
    wxArrayString texts, patterns;
    wxParseCommonDialogsFilter(filters, texts, patterns);
    const bool isKnown =
        std::ranges::any_of(patterns, [&](const wxString& pattern) { return HasExtensionOf(path, pattern); });
    const auto index = static_cast<std::size_t>(filter);
    const wxString extension = index < patterns.size() ? FirstExtension(patterns[index]) : wxString();
    return isKnown || extension.empty() ? path : path + "." + extension;
}

wxString AskForSaveFile(wxWindow* parent, const wxString& title, const wxString& folder, const wxString& name,
                        const wxString& filters, bool keepsOthers)
{
    wxFileDialog dialog(parent, title, folder, name, filters, wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    while (dialog.ShowModal() == wxID_OK) {
        const wxString chosen = dialog.GetPath();
        const bool isComplete = keepsOthers && wxFileName(chosen).HasExt();
        const wxString path = isComplete ? chosen : AddExtension(chosen, filters, dialog.GetFilterIndex());
        // The dialog has asked about the name as it was typed.
        if (path == chosen || MayReplace(parent, title, path))
            return path;
    }
    return {};
}

void ExportFile(wxWindow* parent, const wxString& title, const std::string& name, const wxString& filters,
                std::span<const std::uint8_t> data)
{
    const wxString path = AskForSaveFile(parent, title, wxString(), ProposeFileName(name), filters);
    wxString error;
    if (!path.empty() && !FileUtil::AtomicWrite(path, data, error))
        wxMessageBox(error, "Export Failed", wxOK | wxICON_ERROR, parent);
}

wxString ProposeFileName(const std::string& name)
{
    const std::string last = name.substr(name.find_last_of("/\\") + 1);
    return FileUtil::IsPlainFileName(last) ? DecodeGameText(last) : wxString();
}
