#pragma once

#include "ui/DocumentPanel.h"
#include "ui/IAppFrame.h"

#include <vector>

/// What is done with a window's documents, whatever their kind. `frame` may be any main window.

/// The open documents of one class.
template<typename Kind>
std::vector<Kind*> GetDocuments(const IAppFrame& frame)
{
    std::vector<Kind*> documents;
    for (DocumentPanel* document : frame.GetDocuments()) {
        if (auto* found = dynamic_cast<Kind*>(document))
            documents.push_back(found);
    }
    return documents;
}

/// The document in front, if it is of this class.
template<typename Kind>
Kind* GetActiveDocument(const IAppFrame& frame)
{
    return dynamic_cast<Kind*>(frame.GetActiveDocument());
}

/// All documents, kind by kind, in the order in which the kinds were added to the window.
std::vector<DocumentPanel*> GetDocumentsByKind(IAppFrame& frame);

bool HoldsDocument(const IAppFrame& frame, const DocumentPanel* document);

/// The document of a file, or of whatever else it came from; null when there is none. The path is compared as it
/// stands.
DocumentPanel* FindDocument(const IAppFrame& frame, const wxString& path);

/// Whether another document has this file: they would overwrite each other's work. Then `error` says so.
bool IsInAnotherTab(const IAppFrame& frame, const DocumentPanel& document, const wxString& path, wxString& error);

/// Reads a file that is open, or is about to be, with a function that returns whether it could. Other programs' changes
/// are noticed from then on. While the file can't be read, the user is asked before it is overwritten.
template<typename Read>
bool ReadWatched(IAppFrame& frame, const wxString& path, Read read)
{
    frame.NoteFileRead(path);
    if (read())
        return true;
    frame.NoteFileUnread(path);
    return false;
}

/// Whether the file has all that the document has. Saving would write it in another layout or encoding, and any unknown
/// file opens as a text: it may be none.
bool IsAsInFile(IAppFrame& frame, const DocumentPanel& document);

/// A document whose file is gone is the only place that has its content: from now on it counts as modified.
void KeepTextWithoutFile(DocumentPanel& document);

/// The kind of document that opens a file, by its extension; null when the window has none.
const DocumentKind* FindDocumentKind(IAppFrame& frame, const wxString& path);

/// Goes to a line (from 1) of the document with that number and flashes it.
void NavigateToEditorLine(IAppFrame& frame, int documentNumber, int line);

/// \name The window list
/// @{
int GetTotalWindowCount(const IAppFrame& frame);
/// Unsaved changes are marked. Empty out of range.
wxString GetWindowTitleAt(const IAppFrame& frame, int index);
/// -1 when no document is open.
int GetActiveWindowIndex(const IAppFrame& frame);
void ActivateWindowAt(IAppFrame& frame, int index);
/// @}
