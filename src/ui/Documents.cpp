#include "ui/Documents.h"

#include "toolkit/IsGone.h"
#include "ui/DocumentKind.h"

#include <wx/filename.h>

#include <algorithm>

namespace {

DocumentPanel* GetDocumentAt(const IAppFrame& frame, int index)
{
    const std::vector<DocumentPanel*> documents = frame.GetDocuments();
    return index >= 0 && index < static_cast<int>(documents.size()) ? documents[static_cast<std::size_t>(index)]
                                                                    : nullptr;
}

} // namespace

std::vector<DocumentPanel*> GetDocumentsByKind(IAppFrame& frame)
{
    const std::vector<const DocumentKind*>& kinds = frame.GetParts().documentKinds;
    std::vector<DocumentPanel*> documents = frame.GetDocuments();
    std::ranges::stable_sort(documents, {}, [&](const DocumentPanel* document) {
        return std::ranges::find(kinds, &document->GetKind()) - kinds.begin();
    });
    return documents;
}

bool HoldsDocument(const IAppFrame& frame, const DocumentPanel* document)
{
    return document && std::ranges::count(frame.GetDocuments(), document) > 0;
}

DocumentPanel* FindDocument(const IAppFrame& frame, const wxString& path)
{
    const std::vector<DocumentPanel*> documents = frame.GetDocuments();
    const auto found =
        std::ranges::find_if(documents, [&](const DocumentPanel* document) { return document->Shows(path); });
    return path.empty() || found == documents.end() ? nullptr : *found;
}

bool IsInAnotherTab(const IAppFrame& frame, const DocumentPanel& document, const wxString& path, wxString& error)
{
    const DocumentPanel* found = FindDocument(frame, path);
    if (!found || found == &document)
        return false;
    error = "The file is open in another tab.";
    return true;
}

bool IsAsInFile(IAppFrame& frame, const DocumentPanel& document)
{
    return !document.IsModified() && !frame.GetKnownFileVersion(document.GetFilePath()).empty();
}

void KeepTextWithoutFile(DocumentPanel& document)
{
    if (std::ranges::any_of(document.GetSourceFiles(), IsGone))
        document.SetModified(true);
}

const DocumentKind* FindDocumentKind(IAppFrame& frame, const wxString& path)
{
    const std::string extension = wxFileName(path).GetExt().Lower().utf8_string();
    for (const DocumentKind* kind : frame.GetParts().documentKinds) {
        if (std::ranges::count(kind->extensions, extension) > 0)
            return kind;
    }
    return nullptr;
}

void NavigateToEditorLine(IAppFrame& frame, int documentNumber, int line)
{
    if (documentNumber < 0 || line < 1)
        return;
    for (DocumentPanel* document : frame.GetDocuments()) {
        if (document->GetNumber() == documentNumber) {
            frame.ActivateDocument(*document);
            return document->GoToLine(line - 1);
        }
    }
}

int GetTotalWindowCount(const IAppFrame& frame)
{
    return static_cast<int>(frame.GetDocuments().size());
}

wxString GetWindowTitleAt(const IAppFrame& frame, int index)
{
    const DocumentPanel* document = GetDocumentAt(frame, index);
    return document ? document->GetWindowTitle() : wxString();
}

int GetActiveWindowIndex(const IAppFrame& frame)
{
    const std::vector<DocumentPanel*> documents = frame.GetDocuments();
    const auto active = std::ranges::find(documents, frame.GetActiveDocument());
    return active == documents.end() ? -1 : static_cast<int>(active - documents.begin());
}

void ActivateWindowAt(IAppFrame& frame, int index)
{
    if (DocumentPanel* document = GetDocumentAt(frame, index))
        frame.ActivateDocument(*document);
}
