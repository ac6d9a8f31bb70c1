#pragma once

#include <memory>
#include <string_view>

/// Leaves a report in the user's state folder when the program dies of a fatal signal, and says so.
namespace CrashHandler {

/// Call first of all, before there are windows.
void Initialize(std::string_view appName, std::string_view version);

/// Lets a thread that runs out of stack still leave its report. Every thread but the main one keeps one from its start
/// to its end.
class ThreadStack
{
public:
    ThreadStack();
    ~ThreadStack();
    ThreadStack(const ThreadStack&) = delete;
    ThreadStack& operator=(const ThreadStack&) = delete;

private:
    std::unique_ptr<char[]> m_memory;
};

} // namespace CrashHandler
