#pragma once

#include <chrono>
#include <functional>

/// Lets the windows work until the condition holds. False when it never does, which takes a while to find out: on a
/// busy machine a program may need more than half a minute to show its window.
bool WaitUntil(const std::function<bool()>& condition, std::chrono::seconds limit = std::chrono::minutes(2));

/// Lets the windows do all that waits to be done.
void HandlePendingEvents();
