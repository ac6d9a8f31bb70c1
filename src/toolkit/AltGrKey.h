#pragma once

class wxKeyEvent;

// On many keyboards the AltGr key writes brackets and other signs. wxWidgets takes it for Ctrl with Alt, and so "@" for
// the shortcut Ctrl+Alt+Q.

/// Leaves Ctrl and Alt in the event only where the user holds them.
void TellAltGrFromShortcut(wxKeyEvent& key);

/// Whether the program answers a key that writes a letter or sign. wxWidgets' tables of shortcuts may take it for one.
bool IsTypingKey();
