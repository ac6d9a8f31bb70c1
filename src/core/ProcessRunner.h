#pragma once

#include <wx/string.h>

#include <chrono>
#include <filesystem>
#include <stop_token>
#include <string>
#include <vector>

/// How to run another program.
struct ProcessOptions
{
    std::filesystem::path workingDirectory; ///< Empty for the current one
    std::chrono::milliseconds timeLimit = std::chrono::seconds(60);
    std::stop_token stop;        ///< Ends the program early
    std::size_t memoryLimit = 0; ///< What the program and each one that it starts may allocate, in bytes; 0: no limit
};

/// What became of another program.
struct ProcessResult
{
    int exitCode = -1;  ///< 128 and the signal's number when a signal ended it; -1 when it didn't run to its end
    std::string output; ///< Standard output and standard error as they came
    wxString error;     ///< Why it didn't run to its end; empty when it did
    bool timedOut = false;

    bool Succeeded() const { return error.empty() && exitCode == 0; }
};

/// Runs a program and waits for it. The first argument names it and is looked for on the PATH; no shell ever sees the
/// arguments. Its standard input is empty. When its time is up it is ended with all that it started.
ProcessResult RunProcess(const std::vector<std::string>& arguments, const ProcessOptions& options = {});

/// Starts a program that goes on by itself, such as "xdg-open". False when it can't be started.
bool StartProcess(const std::vector<std::string>& arguments);

/// Where the PATH has a program of that name; empty when it hasn't.
std::filesystem::path FindProgram(const std::string& name);
