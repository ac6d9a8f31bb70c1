#include "ui/RecoveryOffer.h"

#include "ui/IAppFrame.h"

#include <wx/frame.h>
#include <wx/msgdlg.h>

namespace AutoRecovery {

bool AskToRecover(wxWindow* parent, const wxString& what, const wxString& title, const RecoveryInfo& info)
{
    const int answer = wxMessageBox("Recover " + what + " from the backup made on " + info.savedAt + "?", title,
                                    wxYES_NO | wxICON_QUESTION, parent);
    // Meanwhile another program may have written a copy of its own in its place.
    RecoveryInfo now;
    if (answer == wxNO && ReadRecoveryInfo(info.basePath, now) && !BelongsToAnother(now))
        Cleanup(info.basePath);
    return answer == wxYES;
}

void OfferUntitled(IAppFrame& frame, const wxString& prefix, const wxString& word, const wxString& title,
                   const std::function<bool(const RecoveryInfo& info, wxString& error)>& open)
{
    for (const RecoveryInfo& info : FindUntitledRecoveries(prefix)) {
        const wxString what = (word.empty() ? word : word + " ") + "\"" + info.displayName + "\"";
        wxString error;
        if (AskToRecover(frame.GetFrame(), what, title, info) && !open(info, error)) {
            frame.AppendError("Couldn't recover " + what + ". Recovery error: " + error + ".");
            frame.ShowErrorWindow();
        }
    }
}

} // namespace AutoRecovery
