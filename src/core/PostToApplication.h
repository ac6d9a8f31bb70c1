#pragma once

#include <functional>

/// Runs a function later on the GUI thread, after those posted before. Any thread may call it. Without an application
/// nothing runs.
void PostToApplication(std::function<void()> call);
