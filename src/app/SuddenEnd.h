#pragma once

#include <functional>

/// Calls a function before the system ends the program without asking: when the session ends (SIGTERM, SIGHUP), when
/// the user interrupts it in a terminal (SIGINT), and when the display goes. The program ends right after the call.
void CallBeforeSuddenEnd(std::function<void()> callback);
