#pragma once

// What holds for all dialogs of the program that wait for an answer. Their labels and fields fit the desktop's font. No
// window stays on top of them.
// The filters of file dialogs ignore case, so they can be written the usual way: "Scripts (*.cos)|*.cos".

/// Whether the program waits for the answer to a dialog, or for a choice from a menu. Questions that come by themselves
/// must wait as well, and so must what changes the things that the menu is about.
bool IsAnswerAwaited();
