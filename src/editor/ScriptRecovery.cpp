#include "editor/ScriptRecovery.h"

#include "editor/CaosEditorPanel.h"
#include "ui/DocumentAutosave.h"
#include "ui/IAppFrame.h"
#include "ui/RecoveryOffer.h"

void AutoRecovery::CheckUntitledRecovery(IAppFrame& frame)
{
    OfferUntitled(frame, "", "", "Recover Unsaved Document", [&frame](const RecoveryInfo& info, wxString& error) {
        wxString text;
        if (!ReadText(info, text, error))
            return false;
        if (CaosEditorPanel* editor = frame.CreateNewEditor(info.displayName, true)) {
            editor->SetContent(text, false);
            editor->SetModified(true);
            editor->Autosave().Adopt(info.basePath);
        }
        return true;
    });
}
