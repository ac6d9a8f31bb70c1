#include "scriptorium/ProgressJob.h"

#include <gtest/gtest.h>
#include <wx/button.h>
#include <wx/progdlg.h>
#include <wx/timer.h>

namespace {

wxGenericProgressDialog* FindDialog()
{
    for (wxWindow* window : wxTopLevelWindows) {
        if (auto* dialog = dynamic_cast<wxGenericProgressDialog*>(window))
            return dialog;
    }
    return nullptr;
}

/// Waits until the job is told to stop.
int WaitForStop(const std::stop_token& stop)
{
    while (!stop.stop_requested())
        std::this_thread::yield();
    return 1;
}

} // namespace

TEST(ProgressJob, GivesWhatTheWorkFound)
{
    const std::optional<int> result =
        RunWithProgress(nullptr, "Job", [](const std::stop_token&, JobProgress&) { return 5; });
    EXPECT_EQ(result, 5);
    EXPECT_FALSE(FindDialog());
}

TEST(ProgressJob, EndsWhenTheUserCancelsIt)
{
    wxTimer user;
    user.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
        wxGenericProgressDialog* dialog = FindDialog();
        if (!dialog || dialog->GetMessage() != "Fetching scripts (20/20)...")
            return;
        wxCommandEvent click(wxEVT_BUTTON, wxID_CANCEL);
        dialog->FindWindow(wxID_CANCEL)->ProcessWindowEvent(click);
    });
    user.Start(20);
    const std::optional<int> result =
        RunWithProgress(nullptr, "Job", [](const std::stop_token& stop, JobProgress& progress) {
            progress.fetched = 20; // Never so many that the dialog would wait for a click.
            progress.total = 20;
            return WaitForStop(stop);
        });
    EXPECT_FALSE(result);
    EXPECT_FALSE(FindDialog());
}
