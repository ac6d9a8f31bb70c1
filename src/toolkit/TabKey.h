#pragma once

class wxWindow;

// The Tab key goes round in the document or pane that has the keyboard. GTK's own way leads on from the last control
// into a script, which the next key changes.

/// For a window with panes beside each other, including those that are filled or shown later.
void KeepTabKeyInPanes(wxWindow& window);

/// For tabs that don't take the keyboard themselves.
void KeepTabKeyInPage(wxWindow& tabs);
