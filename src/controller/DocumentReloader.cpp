#include "controller/DocumentReloader.h"

#include "ui/CommandIds.h"
#include "ui/DocumentPanel.h"
#include "ui/IAppFrame.h"
#include "ui/OutputPanel.h"

#include <wx/frame.h>
#include <wx/msgdlg.h>

DocumentReloader::DocumentReloader(IAppFrame& frame) : m_frame(frame)
{
    frame.GetCommands().Add(
        ID_FileReload, [this] { ReloadActive(); },
        [&frame] {
            const DocumentPanel* document = frame.GetActiveDocument();
            return document && !document->GetFilePath().empty() && document->FollowsFileMenu();
        });
}

void DocumentReloader::ReloadActive()
{
    DocumentPanel* document = m_frame.GetActiveDocument();
    if (!document)
        return;
    if (document->NeedsSaving()) {
        const wxString question = wxString::Format("'%s' has unsaved changes. Reload from %s and discard changes?",
                                                   document->GetCaption(), document->GetReloadSource());
        if (wxMessageBox(question, "Reload", wxYES_NO | wxICON_QUESTION, m_frame.GetFrame()) != wxYES)
            return;
    }
    if (document == m_frame.GetActiveDocument())
        Reload(*document);
}

bool DocumentReloader::Reload(DocumentPanel& document)
{
    wxString error;
    if (document.Reload(error)) {
        // What they show belongs to the old content.
        document.CloseDependentEditors();
        return true;
    }
    ReportError(m_frame, error);
    return false;
}
