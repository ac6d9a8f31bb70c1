#include "app/SuddenEnd.h"

#include <gdk/gdkwayland.h>
#include <gdk/gdkx.h>

#include <csignal>
#include <fcntl.h>
#include <glib-unix.h>
#include <unistd.h>

namespace {

std::function<void()> g_callback;
int g_signals[2]; ///< a pipe: the signals that came

/// Only notes the signal: next to nothing may be done here.
void OnSignal(int signal)
{
    constexpr unsigned kPatience = 30;
    alarm(kPatience); // Ends a program that hangs.
    [[maybe_unused]] const ssize_t ignored = write(g_signals[1], &signal, sizeof signal);
}

void CatchSignals()
{
    if (pipe2(g_signals, O_CLOEXEC) != 0)
        return;
    g_unix_fd_add(
        g_signals[0], G_IO_IN,
        [](int pipe, GIOCondition, void*) -> gboolean {
            int signal = SIGTERM;
            [[maybe_unused]] const ssize_t ignored = read(pipe, &signal, sizeof signal);
            g_callback();
            return raise(signal);
        },
        nullptr);
    for (const int signal : {SIGTERM, SIGHUP, SIGINT}) {
        struct sigaction action = {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_IGN)
            continue; // as for a program that should outlive its terminal
        action.sa_handler = OnSignal;
        action.sa_flags = SA_RESTART | static_cast<int>(SA_RESETHAND); // A second signal ends the program at once.
        sigaction(signal, &action, nullptr);
    }
}

/// GTK ends the program as soon as it notices that the display is gone.
void WatchDisplay()
{
    GdkDisplay* display = gdk_display_get_default();
    if (GDK_IS_X11_DISPLAY(display)) {
        XSetIOErrorHandler([](Display*) -> int {
            g_callback();
            _exit(EXIT_FAILURE);
        });
    } else if (GDK_IS_WAYLAND_DISPLAY(display)) {
        const int connection = wl_display_get_fd(gdk_wayland_display_get_wl_display(display));
        g_unix_fd_add_full(
            G_PRIORITY_HIGH, connection, static_cast<GIOCondition>(G_IO_HUP | G_IO_ERR),
            [](int, GIOCondition, void*) -> gboolean {
                g_callback();
                return false;
            },
            nullptr, nullptr);
    }
}

} // namespace

void CallBeforeSuddenEnd(std::function<void()> callback)
{
    g_callback = std::move(callback);
    CatchSignals();
    WatchDisplay();
}
