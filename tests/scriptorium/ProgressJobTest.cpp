#include "scriptorium/ProgressJob.h"

#include "support/Gui.h"

#include <gtest/gtest.h>
#include <wx/app.h>
#include <wx/button.h>
#include <wx/progdlg.h>

namespace {

wxProgressDialog* FindDialog()
{
    for (wxWindow* window : wxTopLevelWindows) {
        if (auto* dialog = dynamic_cast<wxProgressDialog*>(window))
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
    wxString message;
    wxTheApp->CallAfter([&] {
        wxProgressDialog* dialog = FindDialog();
        ASSERT_TRUE(dialog);
        message = dialog->GetMessage();
        wxCommandEvent click(wxEVT_BUTTON, wxID_CANCEL);
        dialog->FindWindow(wxID_CANCEL)->ProcessWindowEvent(click);
    });
    const std::optional<int> result =
        RunWithProgress(nullptr, "Job", [](const std::stop_token& stop, JobProgress& progress) {
            progress.fetched = 20; // Never so many that the dialog would wait for a click.
            progress.total = 20;
            return WaitForStop(stop);
        });
    EXPECT_FALSE(result);
    EXPECT_EQ(message, "Fetching scripts (20/20)...");
    EXPECT_FALSE(FindDialog());
}
