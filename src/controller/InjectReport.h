#pragma once

#include "controller/InjectRun.h"

#include <wx/string.h>

#include <span>
#include <vector>

/// What an injection has to tell the user.
struct InjectReport
{
    std::vector<wxString> errors;
    std::vector<wxString> outputs;
    wxString toast;            ///< empty after a failure
    bool hasNewEvents = false; ///< whether the game has event scripts that it didn't have
};

/// Puts the results of an injection into words. The title is that of the script's editor. Steps without a result
/// weren't sent.
InjectReport DescribeInjection(const wxString& title, std::span<const InjectStep> steps,
                               std::span<const InjectResult> results);

/// The beginning of each line about a step.
wxString StepPrefix(const wxString& title, const InjectStep& step);
