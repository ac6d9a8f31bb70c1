#pragma once

#include "core/CrashHandler.h"

#include <wx/string.h>

#include <atomic>
#include <optional>
#include <stop_token>
#include <thread>
#include <type_traits>

class wxWindow;

/// How far a job with scripts of the game has come.
struct JobProgress
{
    std::atomic<int> total = 0; ///< 0 while it lists them
    std::atomic<int> fetched = 0;
};

/// Shows how far a job is until it has ended. False when the user cancels it.
bool ShowProgress(wxWindow* parent, const wxString& title, const JobProgress& progress,
                  const std::atomic<bool>& hasEnded);

/// Waits for `work(stop, progress)`, which runs on a thread of its own, behind a dialog with a button that cancels it.
/// Nothing when the user did.
template<typename Work>
auto RunWithProgress(wxWindow* parent, const wxString& title, Work work)
{
    JobProgress progress;
    std::atomic<bool> hasEnded = false;
    std::optional<std::invoke_result_t<Work, std::stop_token, JobProgress&>> result;
    std::jthread thread([&](std::stop_token stop) {
        const CrashHandler::ThreadStack stack;
        result = work(std::move(stop), progress);
        hasEnded = true;
    });
    const bool isWanted = ShowProgress(parent, title, progress, hasEnded);
    thread.request_stop();
    thread.join();
    if (!isWanted)
        result.reset();
    return result;
}
