#include "scriptorium/ProgressJob.h"

#include <wx/progdlg.h>

#include <algorithm>
#include <chrono>

namespace {

/// Whether the job has ended before a dialog for it would be worthwhile.
bool EndsSoon(const std::atomic<bool>& hasEnded)
{
    for (int i = 0; i < 30 && !hasEnded; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return hasEnded;
}

} // namespace

bool ShowProgress(wxWindow* parent, const wxString& title, const JobProgress& progress,
                  const std::atomic<bool>& hasEnded)
{
    if (EndsSoon(hasEnded))
        return true;
    constexpr int kMaximum = 100; // When it is reached, the dialog waits for a click.
    const wxString listing = "Listing scripts...";
    wxGenericProgressDialog dialog(title, listing, kMaximum, parent, wxPD_CAN_ABORT | wxPD_APP_MODAL | wxPD_SMOOTH);
    while (!hasEnded) {
        const int total = progress.total;
        const int fetched = progress.fetched;
        const bool goesOn = total == 0
                                ? dialog.Pulse(listing)
                                : dialog.Update(static_cast<int>(std::min(fetched * 100LL / total, kMaximum - 1LL)),
                                                wxString::Format("Fetching scripts (%d/%d)...", fetched, total));
        if (!goesOn)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}
