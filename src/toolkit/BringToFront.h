#pragma once

using GtkWidget = struct _GtkWidget;
class wxWindow;

/// Brings a window of the program to the front and gives it the keyboard, though the user's last key or click was for
/// another program.
void BringToFront(const wxWindow& window);
void BringToFront(GtkWidget* handle); ///< also a window that only GTK knows

/// Does the same for a window that had the keyboard before, but lets what the user's last key or click opens come up in
/// front of it. GNOME keeps that below a window that was brought to the front later.
void ReturnToFront(const wxWindow& window);

/// Whether the user works in another program now, as far as the desktop can tell.
bool IsUserElsewhere();

/// Whether the user keeps a window above all others. It hides what comes up below, and may get the keyboard from what
/// closes.
bool IsAnyOnTop();
