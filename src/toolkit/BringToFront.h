#pragma once

using GtkWidget = struct _GtkWidget;
class wxWindow;

/// Brings a window of the program to the front and gives it the keyboard, though the user's last key or click was for
/// another program.
void BringToFront(const wxWindow& window);
void BringToFront(GtkWidget* handle); ///< also a window that only GTK knows

/// Whether the user works in another program now, as far as the desktop can tell.
bool IsUserElsewhere();

/// Whether the user keeps a window above all others. It hides what comes up below, and may get the keyboard from what
/// closes.
bool IsAnyOnTop();
